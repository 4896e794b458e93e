// Reads the text of tills in their code pages, and makes capitals for searches that ignore case.
#pragma once

#include <string>

namespace zn {

// UTF-8 is recognised as such, and the code pages 437 and 850 by their umlauts, which lie where the
// code page of Windows has hardly a letter.
class TillText {
 public:
    // The line's text, without the blanks around it, and with two blanks for a tab.
    std::u16string Read(std::string_view line);

 private:
    // Whether the last line that showed its code page was in 437 or 850, and not in that of
    // Windows. This decides for a line with only an "ß", which could also be the "á" of Windows.
    bool is_850_ = false;
};

char16_t capital(char16_t letter);
std::u16string capitals(std::u16string_view text);

}  // namespace zn
