// Cuts spaces, or other characters that don't count, off the two ends of a text.
#pragma once

#include <algorithm>
#include <string_view>

namespace platform {

// A view into `text`, without the characters of `around` at its beginning and end.
template <class Ch>
constexpr std::basic_string_view<Ch> trimmed(std::type_identity_t<std::basic_string_view<Ch>> text,
                                             const Ch* around) {
    text.remove_prefix(std::min(text.find_first_not_of(around), text.size()));
    return text.substr(0, text.find_last_not_of(around) + 1);
}

}  // namespace platform
