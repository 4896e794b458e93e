#include "programs/setup/events/mail_names.h"

#include <algorithm>

#include "platform/text/trim.h"

namespace zn {

std::vector<std::u16string> split_receivers(const std::u16string& list) {
    std::vector<std::u16string> names;
    for (size_t start = 0; start <= list.size();) {
        const std::u16string part = list.substr(start, list.find_first_of(u",;", start) - start);
        start += part.size() + 1;
        const std::u16string_view name = platform::trimmed(part, u" ");
        if (!name.empty()) names.emplace_back(name);
    }
    return names;
}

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
