// The text of a settings file as it lies on a drive.
#pragma once

#include <string>
#include <string_view>

namespace zn {

// The files are written in UTF-16. One that somebody has edited may have come back in UTF-8, which
// most editors write; its declaration becomes that of the others.
std::u16string xml_file_text(std::string_view bytes);

}  // namespace zn
