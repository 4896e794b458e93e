#include "app/context/lists/disp_info.h"

#include <optional>

#include "app/context/lists/list_file.h"

namespace zn {
namespace {

using Path = ListFile::Path;

constexpr char16_t kList[] = u"zndisp", kRecorder[] = u"svr", kUser[] = u"user";

// A recorder's entries, the newest first. Only this PC's recorder can have several: earlier
// versions kept one for each port that it has had.
std::vector<Path> recorders_of(const ListFile& file, const ipkey& key) {
    std::vector<Path> recorders = file.children(file.root(), kRecorder);
    std::erase_if(recorders, [&](const Path& path) { return file.key(path) != list_key(key); });
    std::ranges::reverse(recorders);
    return recorders;
}

std::optional<Path> find_user(const ListFile& file, const ipkey& key, const ZnStringW& id) {
    for (const Path& recorder : recorders_of(file, key)) {
        for (const Path& user : file.children(recorder, kUser)) {
            if (id.compare_nocase(file.text(user, u"id")) == 0) return user;
        }
    }
    return std::nullopt;
}

Path new_user(ListFile& file, const ipkey& key) {
    const std::vector<Path> known = recorders_of(file, key);
    const Path recorder = known.empty() ? file.new_child(file.root(), kRecorder) : known.front();
    file.set_key(recorder, key);
    return file.new_child(recorder, kUser);
}

Path page_of(const Path& user) { return user + u"\\page"; }

}  // namespace

DispInfo::DispInfo(const char16_t* file) : file_(file ? file : u"dispinfo.xml") {}

int DispInfo::LoadDispInfo(const ipkey& key, tagUSER_DISP_INFO& layout) const {
    ListFile file(file_.c_str(), kList);
    const auto user = file.open() ? find_user(file, key, layout.id) : std::nullopt;
    if (!user || file.children(*user, u"page").empty()) return 0;
    const Path page = page_of(*user);
    layout.div = file.number(page, u"div");
    layout.page = file.number(page, u"page");
    layout.subpage = file.number(page, u"subpage");
    file.profile().GetInt16(page.c_str(), u"cams", layout.cams.data(), layout.cams.size(),
                            layout.kNoCamera);
    return 1;
}

int DispInfo::SaveDispInfo(const ipkey& key, const tagUSER_DISP_INFO& layout) {
    ListFile file(file_.c_str(), kList);
    if (!file.create()) return 0;
    const auto known = find_user(file, key, layout.id);
    const Path user = known ? *known : new_user(file, key);
    file.set(user, u"id", layout.id);
    const Path page = page_of(user);
    file.set(page, u"div", layout.div);
    file.set(page, u"page", layout.page);
    file.set(page, u"subpage", layout.subpage);
    file.profile().SetInt16(page.c_str(), u"cams", layout.cams.data(), layout.cams.size());
    return file.save();
}

}  // namespace zn
