// Text between the suite (UTF-16) and the system (UTF-8).
#pragma once

#include <string>
#include <string_view>

namespace platform {

// Each unit that is not valid text becomes U+FFFD.
std::string to_utf8(std::u16string_view text);
std::u16string to_utf16(std::string_view text);

// The longest beginning of `text` that has at most `bytes` bytes and ends between two characters.
std::string_view cut_utf8(std::string_view text, size_t bytes);

}  // namespace platform
