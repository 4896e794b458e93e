// How the keyboard finds its way in a list.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace platform {

// How far the keys move among the items; a step of 0 means that those keys do not.
struct KeySteps {
    int down, right, page;
};

// -1 for another key, and in an empty list. From no item (-1) the arrows lead to the first.
int index_after_key(uint32_t key, int from, int count, KeySteps steps);

// Small letters for comparing, in any script; capitals for fields that ask for them.
std::u16string in_lower_case(std::u16string text);
std::u16string in_upper_case(std::u16string text);

// Letters typed in quick succession lead to the next item that begins with them, digits first to
// the one with that number. The same letter again and again, where none begins with all of that,
// goes round those that begin with it.
class TypeAhead {
 public:
    // -1 when none does.
    int find(char16_t letter, int from, int count,
             const std::function<std::u16string(int)>& text_of);

 private:
    std::u16string typed_;
    int64_t last_time_ = 0;
};

}  // namespace platform
