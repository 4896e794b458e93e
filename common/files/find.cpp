// Searches for names in a folder.
#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "common/files/fs.h"
#include "common/text/wildcard.h"
#include "platform/files/names.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/files/replace.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

struct Search {
    std::string folder;
    std::vector<std::u16string> names;
    size_t next = 0;
};

int next_entry(Search& search, ffdata* found) {
    while (search.next < search.names.size()) {
        const std::u16string& name = search.names[search.next++];
        const std::string native = search.folder + '/' + platform::to_utf8(name);
        const auto info = platform::entry_info(native);
        if (!info) continue;  // deleted since the search began
        if (found) {
            found->attributes = info->attributes;
            found->size = info->size;
            found->name[name.copy(found->name, kPathSize - 1)] = 0;
        }
        return 1;
    }
    return 0;
}

}  // namespace

Param fs_find_first(const char16_t* path, ffdata* found) {
    const std::u16string full = platform::full_path(path ? path : u"");
    if (full.empty()) return 0;
    const std::u16string pattern = platform::upper_case(platform::name_of(full));

    auto search = std::make_unique<Search>();
    search->folder = platform::find_path(platform::folder_of(full));
    for (const std::string& native : platform::names_in(search->folder)) {
        if (platform::is_beside(native)) continue;
        std::u16string name = platform::to_utf16(native);
        if (name.find(u'\\') != name.npos) continue;  // no path of the suite could name it
        std::u16string upper = platform::upper_case(name);
        // A name without an extension has an empty one: "*.*" finds every name.
        const bool has_dot = upper.find(u'.') != upper.npos;
        if (ptmatch(pattern.c_str(), upper.c_str(), 0) == 0 ||
            (!has_dot && ptmatch(pattern.c_str(), (upper + u'.').c_str(), 0) == 0)) {
            search->names.push_back(std::move(name));
        }
    }
    std::sort(search->names.begin(), search->names.end(), [](const auto& a, const auto& b) {
        const int order = platform::compare_names(a, b);
        return order ? order < 0 : a < b;
    });
    return next_entry(*search, found) ? reinterpret_cast<Param>(search.release()) : 0;
}

int fs_find_next(Param search, ffdata* found) {
    return search && next_entry(*reinterpret_cast<Search*>(search), found);
}

void fs_find_close(Param search) { delete reinterpret_cast<Search*>(search); }

}  // namespace zn
