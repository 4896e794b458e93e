// The manager's life, its map, and what it stores.
#include <utility>

#include "app/context/recorders/ctx_mgr.h"

#include "app/context/recorders/pending_recorder.h"
#include "services/identity/server_info.h"

namespace zn {
namespace {

CtxMgr* the_manager = nullptr;

}  // namespace

int CreateCtxMgr(CtxMgr* manager) {
    if (!manager || manager == the_manager) return 0;
    if (the_manager || !manager->Create()) return delete manager, 0;
    the_manager = manager;
    return 1;
}

CtxMgr* GetCtxMgr() { return the_manager; }

// Destroying the window deletes the manager (see PostNcDestroy). If an event's handler calls this
// while the manager is in poll(), the manager is deleted only when poll() has returned.
void DestroyCtxMgr() {
    if (the_manager) the_manager->RemAllCtx();
    if (CtxMgr* const manager = std::exchange(the_manager, nullptr)) {
        manager->SetOwnerWnd(nullptr);
        manager->DestroyWindow();
    }
}

CtxMgr::CtxMgr(HWND owner) : Wndless(u"ZNGUI_CtxMgr"), owner_(owner) {}

CtxMgr::~CtxMgr() {
    for (const auto& [key, context] : contexts_) delete context;
}

bool CtxMgr::send(CtxEvent kind, ipkey key, const void* record) {
    const auto alive = life();
    const auto bound = messages_.find(kind);
    if (owner_ && bound != messages_.end()) {
        send_message(owner_, bound->second, reinterpret_cast<Param>(&key),
                     reinterpret_cast<Param>(record));
    }
    return *alive;
}

// ---- The map

std::vector<ipkey> CtxMgr::keys() const {
    std::vector<ipkey> all;
    for (const auto& [key, context] : contexts_) all.push_back(key);
    return all;
}

AppCtx* CtxMgr::GetCtx(const ipkey& key) const {
    const auto found = contexts_.find(key);
    return found != contexts_.end() ? found->second : nullptr;
}

AppCtx* CtxMgr::GetCtx(uint32_t process_id) const {
    for (const auto& [key, context] : contexts_) {
        if (context->GetProcType(process_id)) return context;
    }
    return nullptr;
}

AppCtx* CtxMgr::GetLocalCtx() const { return GetCtx(local_key_); }

ZnSession* CtxMgr::GetSession(const ipkey& key) const {
    const AppCtx* const context = GetCtx(key);
    return context ? context->GetSession() : nullptr;
}

ipkey CtxMgr::SetCurKey(ipkey key) {
    const ipkey before = std::exchange(current_, key);
    if (before != key) send(kCtxCurrentChanged, key, &before);
    return before;
}

int CtxMgr::SetCtxPort(ipkey key, uint32_t port) {
    const ipkey moved(key.address(), port);
    AppCtx* const context = GetCtx(key);
    if (!context || port == 0 || (moved != key && GetCtx(moved))) return 0;
    context->SetPort(port);
    context->GetSession()->SetPort(port);
    contexts_.erase(key);
    contexts_[moved] = context;
    if (auto data = data_.extract(key)) data_[moved] = std::move(data.mapped());
    if (current_ == key) current_ = moved;
    if (local_key_ == key) local_key_ = moved;
    return 1;
}

int CtxMgr::SetSvrInfoRsp(const ipkey& key, const PKB_SVR_INFO_RSP& info) {
    AppCtx* const context = GetCtx(key);
    if (context) context->SetSvrInfoRsp(info);
    return context != nullptr;
}

void CtxMgr::SetData(const ipkey& key, uint32_t number, Param value) {
    if (GetCtx(key)) data_[key][number] = value;
}

Param CtxMgr::GetData(const ipkey& key, uint32_t number) const {
    const auto numbers = data_.find(key);
    return numbers != data_.end() && numbers->second.contains(number) ? numbers->second.at(number)
                                                                      : 0;
}

// ---- What is stored

int CtxMgr::GetLoginUser(char16_t* id, char16_t* password) {
    char16_t published_id[kLoginTextSize], published_password[kLoginTextSize];
    if (!GetServerLoginUser(published_id, published_password) || !published_id[0]) return 0;
    if (id) std::ranges::copy(published_id, id);
    if (password) std::ranges::copy(published_password, password);
    return 1;
}

int CtxMgr::SetLoginUser(const char16_t* id, const char16_t* password) {
    return SetServerLoginUser(id, password);
}

int CtxMgr::LoadSvrData(const char16_t* file) {
    if (file) stored_file_ = file;
    return stored_.LoadFromFile(stored_file_.c_str());
}

int CtxMgr::SaveSvrData(const char16_t* file) {
    return stored_.SaveToFile(file ? file : stored_file_.c_str());
}

}  // namespace zn
