// Turns the bytes of a settings file into text.
#pragma once

#include <string>
#include <string_view>

namespace zn {

// The suite writes these files in UTF-16, but an editor may have saved one in UTF-8. For a file in
// UTF-8, this function also replaces the XML declaration by the one that the suite writes.
std::u16string xml_file_text(std::string_view bytes);

}  // namespace zn
