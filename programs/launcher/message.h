// Tells whoever has opened a package why nothing comes.
#pragma once

#include <string>

namespace launcher {

// On the terminal, and where there is a desktop also there: who has clicked on a file sees no
// terminal. Where nothing can show it, the text lies beside the package.
void tell(const std::string& text);

}  // namespace launcher
