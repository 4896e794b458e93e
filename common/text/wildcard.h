// Compares texts with patterns that have wildcards.
#pragma once

#include <cstdint>
#include <string_view>

namespace zn {

enum WildcardFlags : uint32_t {
    kMatchHiddenDot = 0x04,   // neither '*' nor '?' stands for a '.' at the start of the text
    kMatchIgnoreCase = 0x10,  // of A to Z
};

// Compares names of files and entries, with '*' and '?'. Returns 0 when the text matches, 1 when
// not.
int ptmatch(const char16_t* pattern, const char16_t* text, uint32_t flags);

// Compares names in settings, with '*', '?' and classes such as "[a-c]" and "[!a-c]".
bool name_match(std::u16string_view pattern, std::u16string_view name);

}  // namespace zn
