#include "programs/setup/events/mail_names.h"

#include <algorithm>

#include "config/rules.h"

namespace zn {

std::u16string join_receivers(const std::vector<std::u16string>& names) {
    std::u16string list;
    for (const std::u16string& name : names) list += (list.empty() ? u"" : u", ") + name;
    return list;
}

std::u16string rename_receiver(const std::u16string& list, const std::u16string& from,
                               const std::u16string& to) {
    std::vector<std::u16string> names = split_receivers(list);
    if (std::ranges::find(names, from) == names.end()) return list;
    std::ranges::replace(names, from, to);
    return join_receivers(names);
}

bool is_receiver_name(const std::u16string& name) {
    return name.find_first_of(u",;[]<>@") == name.npos;
}

}  // namespace zn
