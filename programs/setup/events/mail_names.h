// The names in lists of receivers, as mail_receivers() in config/rules.h reads them.
#pragma once

#include "config/records/network.h"

namespace zn {

constexpr size_t kLongestReceivers = 1023;

// "[Staff], Ben" in its parts, and back.
std::vector<std::u16string> split_receivers(const std::u16string& list);
std::u16string join_receivers(const std::vector<std::u16string>& names);
// The list with a name that has changed; `from` and `to` are parts of lists.
std::u16string rename_receiver(const std::u16string& list, const std::u16string& from,
                               const std::u16string& to);
// False for a name that holds a sign of these lists: who has it would never get a mail.
bool is_receiver_name(const std::u16string& name);

}  // namespace zn
