// A pattern such as "##:##", cut into fields to type in and the fixed texts between them.
#pragma once

#include <string>
#include <vector>

namespace zn {

struct MaskItem {
    bool is_field;
    std::u16string text;  // of a field: as many field characters as it can hold
};

// Fields and fixed texts take turns.
std::vector<MaskItem> cut_mask(std::u16string_view mask, char16_t field_character);

// Returns the texts of the fields, up to the first field that isn't followed by its fixed text. The
// first character of a fixed text is enough to find it. A field at the end of the mask takes the
// rest.
std::vector<std::u16string> field_texts(const std::vector<MaskItem>& items,
                                        std::u16string_view text);

}  // namespace zn
