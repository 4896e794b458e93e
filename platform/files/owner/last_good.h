// The folder "last-good" of the root, with copies of files that must not get lost.
#pragma once

#include <string>
#include <string_view>

namespace platform {

std::string last_good_copy(std::string_view name);
bool keep_last_good(std::string_view name, std::string_view content);

}  // namespace platform
