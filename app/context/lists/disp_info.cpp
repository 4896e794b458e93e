#include "app/context/lists/disp_info.h"

#include <optional>

#include "app/context/lists/list_file.h"

namespace zn {
namespace {

using Path = ListFile::Path;

constexpr char16_t kList[] = u"zndisp", kRecorder[] = u"svr", kUser[] = u"user";

std::optional<Path> FindSvrPath(const ListFile& file, const ipkey& key) {
    for (const Path& recorder : file.children(file.root(), kRecorder)) {
        if (file.key(recorder) == key) return recorder;
    }
    return std::nullopt;
}

std::optional<Path> FindUserPath(const ListFile& file, const Path& recorder, const ZnStringW& id) {
    for (const Path& user : file.children(recorder, kUser)) {
        if (id.compare_nocase(file.text(user, u"id")) == 0) return user;
    }
    return std::nullopt;
}

Path page_of(const Path& user) { return user + u"\\page"; }

}  // namespace

DispInfo::DispInfo(const char16_t* file) : file_(file ? file : u"dispinfo.xml") {}

int DispInfo::LoadDispInfo(const ipkey& key, tagUSER_DISP_INFO& layout) const {
    ListFile file(file_.c_str(), kList);
    const auto recorder = file.open() ? FindSvrPath(file, key) : std::nullopt;
    const auto user = recorder ? FindUserPath(file, *recorder, layout.id) : std::nullopt;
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
    const Path recorder = FindSvrPath(file, key).value_or(file.new_child(file.root(), kRecorder));
    file.set_key(recorder, key);
    const Path user =
        FindUserPath(file, recorder, layout.id).value_or(file.new_child(recorder, kUser));
    file.set(user, u"id", layout.id);
    const Path page = page_of(user);
    file.set(page, u"div", layout.div);
    file.set(page, u"page", layout.page);
    file.set(page, u"subpage", layout.subpage);
    file.profile().SetInt16(page.c_str(), u"cams", layout.cams.data(), layout.cams.size());
    return file.save();
}

}  // namespace zn
