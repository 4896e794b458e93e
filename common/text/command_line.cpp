#include "common/text/command_line.h"

#include <iterator>
#include <map>
#include <new>
#include <set>
#include <string>

namespace zn {

struct CmdArg {
    std::multimap<std::u16string, std::u16string> items;
    std::set<std::u16string> options;  // those that take a value
};

HCMDARG CreateCmdArg() { return new (std::nothrow) CmdArg; }
void DestroyCmdArg(HCMDARG table) { delete table; }

void RegCmdArgOpt(HCMDARG table, const char16_t* name) {
    if (table && name) table->options.insert(name);
}

void SetCmdArg(HCMDARG table, const char16_t* text) {
    if (!table || !text) return;
    std::u16string name, value;
    bool quoted = false, in_value = false;
    const auto store = [&] {
        if (!name.empty()) table->items.emplace(name, value);
        name.clear();
        value.clear();
        in_value = false;
    };
    for (; *text; ++text) {
        if (*text == '"') {
            quoted = !quoted;
        } else if (*text == '-' || *text == '/') {
            if (in_value) store();
        } else if (*text == ' ' && !quoted) {
            if (!in_value && table->options.contains(name)) {
                in_value = true;
            } else {
                store();
            }
        } else {
            (in_value ? value : name) += *text;
        }
    }
    store();
}

const char16_t* GetCmdArgItem(HCMDARG table, const char16_t* name) {
    if (!table || !name) return nullptr;
    const auto found = table->items.lower_bound(name);
    return found != table->items.end() && found->first == name ? found->second.c_str() : nullptr;
}

int GetCmdArgItem(HCMDARG table, int index, const char16_t*& name, const char16_t*& value) {
    if (index < 0 || index >= GetCmdArgCount(table)) return 0;
    const auto item = std::next(table->items.begin(), index);
    name = item->first.c_str();
    value = item->second.c_str();
    return 1;
}

int GetCmdArgCount(HCMDARG table) { return table ? static_cast<int>(table->items.size()) : 0; }

int IsExistCmdArgItem(HCMDARG table, const char16_t* name) {
    return GetCmdArgItem(table, name) != nullptr;
}

int RemCmdArgItem(HCMDARG table, const char16_t* name) {
    if (!IsExistCmdArgItem(table, name)) return 0;
    table->items.erase(table->items.lower_bound(name));
    return 1;
}

void RemAllCmdArg(HCMDARG table) {
    if (table) table->items.clear();
}

}  // namespace zn
