// Changes lists of receivers, which config/rules.h reads.
#pragma once

#include <string>
#include <vector>

namespace zn {

constexpr size_t kLongestReceivers = 1023;

// Makes one list of the names, as split_receivers() reads it.
std::u16string join_receivers(const std::vector<std::u16string>& names);
// The list with one of its names changed. `from` and `to` are written as in the list.
std::u16string rename_receiver(const std::u16string& list, const std::u16string& from,
                               const std::u16string& to);
// False for a name with a character that has a meaning in these lists: its owner would never get a
// mail.
bool is_receiver_name(const std::u16string& name);

}  // namespace zn
