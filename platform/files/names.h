// Names of files without regard to case.
#pragma once

#include <string>
#include <string_view>

namespace platform {

std::u16string upper_case(std::u16string_view name);
// Below 0 when `a` comes first, 0 when both are equal, otherwise above 0.
int compare_names(std::u16string_view a, std::u16string_view b);

// The name in a native folder that equals `name` without regard to case, the first one in order; ""
// for none.
std::string other_case(const std::string& folder, const std::string& name);

}  // namespace platform
