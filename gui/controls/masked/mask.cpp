#include "gui/controls/masked/mask.h"

#include <algorithm>

namespace zn {

std::vector<MaskItem> cut_mask(std::u16string_view mask, char16_t field_character) {
    std::vector<MaskItem> items;
    for (const char16_t character : mask) {
        const bool is_field = character == field_character;
        if (items.empty() || items.back().is_field != is_field) items.push_back({is_field, {}});
        items.back().text += character;
    }
    return items;
}

std::vector<std::u16string> field_texts(const std::vector<MaskItem>& items,
                                        std::u16string_view text) {
    std::vector<std::u16string> texts;
    for (size_t i = 0; i < items.size(); ++i) {
        if (items[i].is_field) {
            if (i + 1 == items.size()) texts.emplace_back(text);
            continue;
        }
        const size_t found = text.find(items[i].text[0]);
        if (found == std::u16string_view::npos) break;
        if (i > 0) texts.emplace_back(text.substr(0, found));
        text.remove_prefix(std::min(found + items[i].text.size(), text.size()));
    }
    return texts;
}

}  // namespace zn
