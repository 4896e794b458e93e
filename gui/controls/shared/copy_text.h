// For the operations of controls that answer with a text in the caller's buffer.
#pragma once

#include <string>

namespace zn {

// 0, and nothing is written, when the text and its terminator do not fit.
inline int copy_text(const std::u16string& text, char16_t* buffer, int size) {
    if (!buffer || std::ssize(text) >= size) return 0;
    buffer[text.copy(buffer, text.size())] = 0;
    return 1;
}

}  // namespace zn
