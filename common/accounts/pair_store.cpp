#include "common/accounts/pair_store.h"

#include <algorithm>

#include "common/ciphers/cipher.h"
#include "common/files/file_io.h"
#include "common/files/fs.h"

namespace zn {
namespace {

constexpr size_t kStoredSize = sizeof(GUSET) + 8;

bool equal(const char16_t* a, const char16_t* b) { return std::u16string_view(a) == b; }

}  // namespace

int GUSet::Load(const char16_t* path) {
    FileIO file;
    if (!file.Open(path, kFileRead | kFileShareRead)) return 0;
    GUSet read;
    uint8_t stored[kStoredSize], plain[kStoredSize];
    while (file.Read(stored, kStoredSize) == kStoredSize) {
        const int size = Cipher().Decrypt(kCipherTwofish, stored, kStoredSize, plain, nullptr, 0);
        if (size != sizeof(GUSET)) return 0;
        auto pair = std::make_unique<GUSET>();
        std::copy_n(plain, sizeof(GUSET), reinterpret_cast<uint8_t*>(pair.get()));
        if (pair->size != sizeof(GUSET)) return 0;
        pair->group[255] = pair->user[255] = 0;
        if (find(pair->group, pair->user) || !read.Add(pair.get())) return 0;
        pair.release();
    }
    std::ranges::move(read.pairs_, std::back_inserter(pairs_));
    return 1;
}

int GUSet::Save(const char16_t* path) const {
    std::vector<uint8_t> file(pairs_.size() * kStoredSize);
    uint8_t* place = file.data();
    for (const auto& pair : pairs_) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(pair.get());
        Cipher().Encrypt(kCipherTwofish, bytes, sizeof(GUSET), place, nullptr, 0);
        place += kStoredSize;
    }
    return fs_replace_file(path, file.data(), file.size());
}

int GUSet::Create(const char16_t* path) { return fs_replace_file(path, "", 0); }

int GUSet::IsExist(const char16_t* path) {
    if (!fs_is_exist(path)) return -1;
    FileIO file;
    return file.Open(path, kFileRead | kFileShareRead) ? file.GetFileSize32() / kStoredSize : 0;
}

int GUSet::Add(GUSET* pair) {
    pair->size = sizeof(GUSET);
    pair->group[255] = pair->user[255] = 0;
    if (find(pair->group, pair->user)) return 0;
    pairs_.emplace_back(pair);
    return 1;
}

const GUSET* GUSet::find(const char16_t* group, const char16_t* user) const {
    const auto found = std::ranges::find_if(pairs_, [&](const auto& pair) {
        return equal(pair->group, group) && equal(pair->user, user);
    });
    return found == pairs_.end() ? nullptr : found->get();
}

int GUSet::Exist(const char16_t* group, const char16_t* user) const {
    return find(group, user) != nullptr;
}

int GUSet::IsReserved(const char16_t* group, const char16_t* user) const {
    const GUSET* const pair = find(group, user);
    return pair ? pair->built_in : 0;
}

int GUSet::Del(const char16_t* group, const char16_t* user) {
    const GUSET* const meant = find(group, user);
    if (!meant || meant->built_in) return 0;
    std::erase_if(pairs_, [&](const auto& pair) { return pair.get() == meant; });
    return 1;
}

int GUSet::remove_all(Name field, const char16_t* name) {
    std::erase_if(pairs_, [&](const auto& pair) {
        return !pair->built_in && (!field || equal((*pair).*field, name));
    });
    return 1;
}

int GUSet::DelAll() { return remove_all(nullptr, nullptr); }
int GUSet::DelAllUsr(const char16_t* group) { return remove_all(&GUSET::group, group); }
int GUSet::DelAllGrp(const char16_t* user) { return remove_all(&GUSET::user, user); }

int GUSet::list(Name field, const char16_t* name, Name other, ZnStringW& names) const {
    int count = 0;
    for (const auto& pair : pairs_) {
        if (!equal((*pair).*field, name)) continue;
        names += (*pair).*other;
        names += u';';
        ++count;
    }
    return count;
}

int GUSet::GetUsrs(const char16_t* group, ZnStringW& users) const {
    return list(&GUSET::group, group, &GUSET::user, users);
}

int GUSet::GetGrps(const char16_t* user, ZnStringW& groups) const {
    return list(&GUSET::user, user, &GUSET::group, groups);
}

int GUSet::begin(Name field, const char16_t* name) {
    wanted_field_ = field;
    wanted_ = name;
    cursor_ = 0;
    const int found = next() != nullptr;
    cursor_ = 0;
    return found;
}

const GUSET* GUSet::next() {
    while (cursor_ < pairs_.size()) {
        const GUSET& pair = *pairs_[cursor_++];
        if (!wanted_field_ || pair.*wanted_field_ == wanted_) return &pair;
    }
    return nullptr;
}

int GUSet::EnumInit() { return begin(nullptr, u""); }
const GUSET* GUSet::EnumGetNext() { return next(); }

int GUSet::EnumInitGrp(const char16_t* group) { return begin(&GUSET::group, group); }
const char16_t* GUSet::EnumGetNextUsr() {
    const GUSET* const pair = next();
    return pair ? pair->user : nullptr;
}

int GUSet::EnumInitUsr(const char16_t* user) { return begin(&GUSET::user, user); }
const char16_t* GUSet::EnumGetNextGrp() {
    const GUSET* const pair = next();
    return pair ? pair->group : nullptr;
}

}  // namespace zn
