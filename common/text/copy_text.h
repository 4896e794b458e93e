// Copies texts for interfaces that return them in the caller's buffer, in a field of a record, or
// in memory that the caller frees.
#pragma once

#include <string_view>

namespace zn {

// Returns 0, and writes nothing, when the text and its terminator do not fit.
inline int copy_text(std::u16string_view text, char16_t* buffer, int size) {
    if (!buffer || static_cast<int>(text.size()) >= size) return 0;
    buffer[text.copy(buffer, text.size())] = 0;
    return 1;
}

// Copies as much as fits before the terminator.
template <size_t N>
void put_text(char16_t (&field)[N], std::u16string_view text) {
    field[text.copy(field, N - 1)] = 0;
}

// The caller frees the copy with delete[].
inline char16_t* new_copy(std::u16string_view text) {
    auto* copy = new char16_t[text.size() + 1];
    copy[text.copy(copy, text.size())] = 0;
    return copy;
}

}  // namespace zn
