// Tells the user why the package that he has opened shows nothing.
#pragma once

#include <string>

namespace launcher {

// Prints the text on the terminal, and also shows it on the desktop, because a user who has clicked
// on a file sees no terminal. If no program can show it there, the text is written to a file beside
// the package.
void tell(const std::string& text);

}  // namespace launcher
