#include "programs/setup/events/mail_names.h"

namespace zn {

std::vector<std::u16string> split_receivers(const std::u16string& list) {
    std::vector<std::u16string> names;
    for (size_t start = 0; start <= list.size();) {
        std::u16string name = list.substr(start, list.find(u',', start) - start);
        start += name.size() + 1;
        name.erase(0, name.find_first_not_of(u' '));
        name.erase(name.find_last_not_of(u' ') + 1);
        if (!name.empty()) names.push_back(name);
    }
    return names;
}

std::u16string join_receivers(const std::vector<std::u16string>& names) {
    std::u16string list;
    for (const std::u16string& name : names) list += (list.empty() ? u"" : u", ") + name;
    return list;
}

bool is_receiver_name(const std::u16string& name) {
    return name.find_first_of(u",;[]<>@") == name.npos;
}

}  // namespace zn
