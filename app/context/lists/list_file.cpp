#include "app/context/lists/list_file.h"

#include "app/common/items/host_address.h"
#include "common/files/fs.h"
#include "common/text/address_text.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

constexpr char16_t kProject[] = u"proj";

ListFile::Path child(const ListFile::Path& parent, const char16_t* name, int index) {
    return platform::format(u"%s\\%s#%d", parent, name, index);
}

}  // namespace

ipkey list_key(const ipkey& recorder) {
    return recorder.address() == kLocalAddress ? ipkey(kLocalAddress, 0) : recorder;
}

ListFile::ListFile(const char16_t* file, const char16_t* list)
    : file_(file ? file : u""), root_(platform::format(u"%s\\%s", kProject, list)) {}

bool ListFile::open() { return profile_.Open(file_.c_str(), 0) == kXmlDone; }

// The XML engine itself keeps a copy of a damaged file. A file that does not open at all is moved
// aside here.
bool ListFile::create() {
    if (open()) return true;
    if (fs_is_exist(file_.c_str())) {
        const std::u16string aside = file_ + u".bad";
        fs_del_file(aside.c_str());
        if (!fs_mov_file(file_.c_str(), aside.c_str())) return false;
    }
    return profile_.Open(file_.c_str(), 1) == kXmlDone;
}

void ListFile::clear() { profile_.Empty(1); }

bool ListFile::save() {
    set(kProject, u"name", u"zn");
    set(root_, u"version", u"1.00");
    return profile_.Save() == kXmlDone;
}

std::vector<ListFile::Path> ListFile::children(const Path& parent, const char16_t* name) const {
    std::vector<Path> paths;
    const int count = profile_.GetChildCnt(parent.c_str(), name);
    for (int i = 0; i < count; ++i) paths.push_back(child(parent, name, i));
    return paths;
}

ListFile::Path ListFile::new_child(const Path& parent, const char16_t* name) const {
    return child(parent, name, std::max(profile_.GetChildCnt(parent.c_str(), name), 0));
}

std::u16string ListFile::text(const Path& path, const char16_t* name) const {
    std::u16string text;
    profile_.GetString(path.c_str(), name, &text, 1, ZnStringW());
    return text;
}

int64_t ListFile::number(const Path& path, const char16_t* name) const {
    int64_t number = 0;
    profile_.GetInt64(path.c_str(), name, &number, 1, 0);
    return number;
}

ipkey ListFile::key(const Path& path) const {
    uint32_t address = 0;
    addrtoipv4(text(path, u"ip").c_str(), address);
    return list_key({address, static_cast<uint32_t>(number(path, u"port"))});
}

void ListFile::set(const Path& path, const char16_t* name, const std::u16string& text) {
    profile_.SetString(path.c_str(), name, &text, 1);
}

void ListFile::set(const Path& path, const char16_t* name, int64_t number) {
    profile_.SetInt64(path.c_str(), name, &number, 1);
}

void ListFile::set_key(const Path& path, const ipkey& key) {
    set(path, u"ip", dotted_address(key.address()));
    set(path, u"port", list_key(key).port());
}

}  // namespace zn
