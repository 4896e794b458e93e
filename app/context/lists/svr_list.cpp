#include "app/context/lists/svr_list.h"

#include "app/context/lists/list_file.h"
#include "platform/machine/secrets.h"

namespace zn {
namespace {

constexpr char16_t kList[] = u"znsvrdata", kRecorder[] = u"svr";

template <class Value>
struct Attribute {
    const char16_t* name;
    Value SvrData::* field;
};

constexpr Attribute<std::u16string> kTexts[] = {
    {u"name", &SvrData::name},    {u"addr", &SvrData::address},       {u"id", &SvrData::id},
    {u"pwd", &SvrData::password}, {u"sitecode", &SvrData::site_code}, {u"tel", &SvrData::telephone},
};
constexpr Attribute<uint32_t> kNumbers[] = {
    {u"port", &SvrData::port}, {u"type", &SvrData::type}, {u"nettype", &SvrData::net_type}};

}  // namespace

const SvrData* SvrList::FindSvr(const char16_t* address, uint32_t port) const {
    for (const SvrData& recorder : recorders_) {
        if (recorder.port == port && ZnStringW(address).compare_nocase(recorder.address) == 0) {
            return &recorder;
        }
    }
    return nullptr;
}

void SvrList::AddSvr(const SvrData& recorder) {
    const SvrData* const same = FindSvr(recorder.address.c_str(), recorder.port);
    (same ? recorders_[same - recorders_.data()] : recorders_.emplace_back()) = recorder;
}

int SvrList::RemSvr(const char16_t* address, uint32_t port) {
    const SvrData* const found = FindSvr(address, port);
    if (found) recorders_.erase(recorders_.begin() + (found - recorders_.data()));
    return found != nullptr;
}

int SvrList::LoadFromFile(const char16_t* name) {
    recorders_.clear();
    ListFile file(name, kList);
    if (!file.open()) return 0;
    for (const ListFile::Path& path : file.children(file.root(), kRecorder)) {
        SvrData recorder;
        for (const auto& [name, field] : kTexts) recorder.*field = file.text(path, name);
        for (const auto& [name, field] : kNumbers) recorder.*field = file.number(path, name);
        // A password that was written into the file by hand is taken as it stands, and protected at
        // the next save.
        recorder.password = platform::reveal_secret(recorder.password).value_or(recorder.password);
        AddSvr(recorder);
    }
    return 1;
}

int SvrList::SaveToFile(const char16_t* name) const {
    ListFile file(name, kList);
    if (!file.create()) return 0;
    file.clear();
    for (SvrData recorder : recorders_) {
        const auto password = platform::protect_secret(recorder.password);
        if (!password) return 0;
        recorder.password = *password;
        const ListFile::Path path = file.new_child(file.root(), kRecorder);
        for (const auto& [name, field] : kTexts) file.set(path, name, recorder.*field);
        for (const auto& [name, field] : kNumbers) file.set(path, name, recorder.*field);
    }
    return file.save();
}

}  // namespace zn
