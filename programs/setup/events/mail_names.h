// Changing lists of receivers, which config/rules.h reads.
#pragma once

#include <string>
#include <vector>

namespace zn {

constexpr size_t kLongestReceivers = 1023;

// What split_receivers() has parted.
std::u16string join_receivers(const std::vector<std::u16string>& names);
// The list with a name that has changed; `from` and `to` are parts of lists.
std::u16string rename_receiver(const std::u16string& list, const std::u16string& from,
                               const std::u16string& to);
// False for a name that holds a sign of these lists: who has it would never get a mail.
bool is_receiver_name(const std::u16string& name);

}  // namespace zn
