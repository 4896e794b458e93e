// How the keyboard finds its way in a list.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace platform {

// How far the keys move among the items; with a step of 0 those keys do nothing.
struct KeySteps {
    int down, right, page;
};

// The index to which the key leads from `from`. Returns -1 when the list is empty, and for keys
// that never move in it. If `from` is no item (-1), the arrows lead to the first.
int index_after_key(uint32_t key, int from, int count, KeySteps steps);

// Small letters for comparing, in any script; capitals for fields that ask for them.
std::u16string in_lower_case(std::u16string text);
std::u16string in_upper_case(std::u16string text);

// Letters typed in quick succession lead to the next item that begins with them. Digits lead first
// to the item with exactly that number. Typing one letter again and again goes round the items that
// begin with it, unless an item begins with the letter repeated ("aa").
class TypeAhead {
 public:
    // Returns the index of the item, or -1 when none fits.
    int find(char16_t letter, int from, int count,
             const std::function<std::u16string(int)>& text_of);

 private:
    std::u16string typed_;
    int64_t last_time_ = 0;
};

}  // namespace platform
