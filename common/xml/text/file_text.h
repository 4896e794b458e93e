// Turns the bytes of a settings file into text.
#pragma once

#include <string>
#include <string_view>

namespace zn {

// The files are written in UTF-16. A file that somebody has edited may have come back in UTF-8,
// which most editors write. Its declaration is replaced by the usual one.
std::u16string xml_file_text(std::string_view bytes);

}  // namespace zn
