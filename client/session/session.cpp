// The session's life, its connection and its properties.
#include "client/session/session.h"

#include "client/session/adapters/backup_folder_session.h"
#include "client/session/line/sock_session.h"
#include "client/session/module/module_session.h"
#include "client/session/standalone/mq_session.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

constexpr int64_t kConnectLimit = 600'000;  // ms
constexpr size_t kLongestAddress = 255;

std::unique_ptr<ZnSessionImpl> make_transport(uint32_t type, ZnSession& owner) {
    switch (type) {
        case kSessionRecorder:
            return std::make_unique<ZnSockSession>(owner);
        case kSessionBackupFolder:
            return std::make_unique<BackupFolderSession>(owner);
        case kSessionStandAlone:
            return std::make_unique<MqSession>(owner);
        case kSessionModule:
            return std::make_unique<ModuleSession>(owner);
    }
    return std::make_unique<ZnSessionImpl>(owner);
}

// Forgets the login, which belongs to the old connection.
ZnSessionImpl& without_login(ZnSessionImpl& transport) {
    const auto facts = transport.facts();
    facts->logging_in = facts->logged_in = false;
    return transport;
}

ModuleSession* module_of(ZnSessionImpl& transport) {
    const bool wanted = transport.facts()->server_type == kServerModule;
    return wanted ? dynamic_cast<ModuleSession*>(&transport) : nullptr;
}

}  // namespace

ZnSession::ZnSession() : impl_(make_transport(type_, *this)) {}

ZnSession::~ZnSession() { end_transport(); }

void ZnSession::end_transport() {
    impl_->Close();
    withdraw_records(this);
}

void ZnSession::SetType(uint32_t type) {
    end_transport();
    type_ = type;
    impl_ = make_transport(type, *this);
}

// --- The connection -----------------------------------------------------------------------------

int ZnSession::Connect(const char16_t* address, int64_t timeout_ms) {
    return address && without_login(*impl_).Connect(address, timeout_ms);
}

int ZnSession::ConnectAsync(const char16_t* address, int64_t timeout_ms) {
    return address && without_login(*impl_).ConnectAsync(address, timeout_ms);
}

int ZnSession::SetSocket(int socket) { return without_login(*impl_).SetSocket(socket); }

void ZnSession::Close() {
    impl_->Close();
    without_login(*impl_);
}

uint32_t ZnSession::State() { return impl_->State(); }
int ZnSession::IsConnected() { return impl_->IsConnected(); }
int ZnSession::IsConnectedAsync() { return impl_->IsConnectedAsync(); }
int ZnSession::GetLayoutCount() { return impl_->GetLayoutCount(); }

// --- Properties ---------------------------------------------------------------------------------

ZnStringW ZnSession::GetHost() const { return impl_->facts()->host; }
uint32_t ZnSession::GetIpv4() const { return impl_->facts()->address; }
uint32_t ZnSession::GetPort() const { return impl_->facts()->port; }
uint32_t ZnSession::GetSvrType() const { return impl_->facts()->server_type; }
uint32_t ZnSession::GetNetType() const { return impl_->facts()->net_type; }
ZnStringW ZnSession::GetSiteCode() const { return impl_->facts()->site_code; }
ZnStringW ZnSession::GetTelephone() const { return impl_->facts()->telephone; }
ZnStringW ZnSession::GetZnbPath() const { return impl_->facts()->backup_folder; }
ZNGUID ZnSession::GetPassport() const { return impl_->facts()->passport; }
Param ZnSession::GetUserData() const { return impl_->facts()->user_data; }
uint32_t ZnSession::GetLastRspCode() const { return impl_->facts()->last_result; }

void ZnSession::SetSvrType(uint32_t type) { impl_->facts()->server_type = type; }
void ZnSession::SetNetType(uint32_t type) { impl_->facts()->net_type = type; }
void ZnSession::SetUserData(Param data) { impl_->facts()->user_data = data; }

void ZnSession::SetPort(uint32_t port) {
    {
        const auto facts = impl_->facts();
        facts->port = port;
        facts->host = host_text(facts->address, port);
    }
    set_port_of_records(this, port);
}

void ZnSession::SetSiteCode(const char16_t* code) {
    if (code) impl_->facts()->site_code = code;
}

void ZnSession::SetTelephone(const char16_t* number) {
    if (number) impl_->facts()->telephone = number;
}

void ZnSession::SetZnbPath(const char16_t* folder) {
    if (folder) impl_->facts()->backup_folder = folder;
}

int ZnSession::SetPassport(const ZNGUID& passport) {
    impl_->facts()->passport = passport;
    return 1;
}

int ZnSession::GetPms(Bitmask256& rights) const {
    rights = impl_->facts()->rights;
    return 1;
}

int ZnSession::SetPms(const Bitmask256& rights) {
    impl_->facts()->rights = rights;
    return 1;
}

void ZnSession::SetAppDesc(uint32_t oem, uint16_t project, uint16_t edition, uint16_t application) {
    impl_->facts()->identity = {kProtocolVersion, oem, project, edition, application};
}

void ZnSession::SetModuleBase(IModuleBase* module) {
    if (ModuleSession* transport = module_of(*impl_)) transport->set_module(module);
}

void ZnSession::SetUserID(const char16_t* id) {
    if (ModuleSession* transport = module_of(*impl_); transport && id) transport->set_user(id);
}

void ZnSession::SetUserPass(const char16_t* password) {
    ModuleSession* transport = module_of(*impl_);
    if (transport && password) transport->set_password(password);
}

// --- Callbacks ----------------------------------------------------------------------------------

void ZnSession::SetCbFunc(uint32_t id, SessionCbFunc callback) {
    impl_->facts()->callbacks[id] = callback;
}

int ZnSession::IsSetCbFunc(uint32_t id) const { return impl_->facts()->callbacks[id] != nullptr; }

int ZnSession::CbFunc(uint32_t id, Param data, Param owner) {
    const SessionCbFunc callback = impl_->facts()->callbacks[id];
    return callback ? callback(impl_->key(), data, owner) : 0;
}

void ZnSession::onDisconnected() { CbFunc(kSessionEnded, 0, reinterpret_cast<Param>(this)); }

// --- Functions outside the class ----------------------------------------------------------------

int ConnectDvrSvr(ZnSession* session, const char16_t* address) {
    if (!session) return 0;
    const std::u16string text = address ? address : host_text(kLocalAddress, session->GetPort());
    return text.size() <= kLongestAddress && session->ConnectAsync(text.c_str(), kConnectLimit);
}

uint32_t LoginDvrSvr(ZnSession* session, const char16_t* id, const char16_t* password) {
    if (!session) return kResultNoSession;
    if (session->Login(id, password, 1)) return kResultOk;
    const uint32_t last = session->GetLastRspCode();
    return last != kResultOk ? last : kResultFailed;
}

int IsLoginingDvrSvr(ZnSession* session) { return session && session->IsLogining(); }
int IsLoginedDvrSvr(ZnSession* session) { return session && session->IsLogined(); }
int GetLayoutCount(ZnSession* session) { return session->GetLayoutCount(); }

uint32_t GetLoginRcodeDvrSvr(ZnSession* session) {
    return session ? session->GetLoginRcode() : kResultFailed;
}

}  // namespace zn
