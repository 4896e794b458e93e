// Logging in, and what becomes of the packets that nobody waits for.
#include <algorithm>

#include "client/session/transport.h"

namespace zn {
namespace {

struct Codes {
    uint32_t first, last;
};

// The packets that are handed to the console, which has no use for others. For an answer, the list
// has the code of the request.
constexpr Codes kToldToConsole[] = {
    {kPkLogin, kPkLogin},
    {kPkSwitchLoginId, kPkSwitchLoginId},
    {kPkCmdPtz, kPkCmdPtz},
    {kPkGetSvrInfo, kPkGetComPortInfo},
    {kPkGetHddStatus, kPkGetHddStatus},
    {kPkIsPortUsed, kPkGetSvrList},
    {kPkGetTmln, kPkIsDbDataExist},
    {kPkGetDevInfo, kPkUpdateLastRecordedTime},
    {kPkGetUserPms, kPkSetAccount},
    {kPkLoadSetup, kPkGetSetupPanelDispInfo},
    {kPkStopVip, kPkChgVidAdj},
    {kPkRequestPos, kPkRequestPosItem},
    {kNotifyReboot, kNotifyLog},
    {kNotifyReservedA, kNotifyReservedB},
    {kNotifyPortChange, kNotifyNetChange},
    {kNotifyDbOverwrited, kNotifyStoreHealth},
    {kNotifyBackup, kNotifyBackup},
    {kNotifySetupChanged, kNotifySetupChanged},
    {kNotifyPos, kNotifyPos},
    {kNotifyEvent, kNotifyEmergencyMonitor},
};

bool is_told_to_console(uint32_t code) {
    const auto arriving = [](uint32_t listed) {
        return packet_kind(listed) == kPacketRequest ? response_to(listed) : listed;
    };
    return std::ranges::any_of(kToldToConsole, [&](const Codes& codes) {
        return code >= arriving(codes.first) && code <= arriving(codes.last);
    });
}

std::u16string_view or_empty(const char16_t* text) { return text ? text : u""; }

void keep_login(const ZnSessionImpl::LockedFacts& facts, const PKB_LOGIN_RSP& login) {
    facts->passport = login.passport;
    if (login.has_rights) facts->rights = login.rights;
}

// Changes all facts under one lock, so that a thread that sees that the login is over also sees its
// result.
void note_login(ZnSessionImpl& transport, uint32_t result, PacketView body) {
    const auto login = read_body<PKB_LOGIN_RSP>(body);
    const auto facts = transport.facts();
    if (result == kResultOk && login && !guid_is_null(&login->passport)) keep_login(facts, *login);
    facts->login_result = result;
    facts->logged_in = result == kResultOk;
    facts->logging_in = false;
}

void note_switch(ZnSessionImpl& transport, uint32_t result, PacketView body) {
    const auto other = read_body<PKB_SWITCH_LOGIN_ID_RSP>(body);
    if (result == kResultOk && other && other->has_rights)
        transport.facts()->rights = other->rights;
}

}  // namespace

int ZnSession::Login(const char16_t* id, const char16_t* password, int rights_wanted) {
    impl_->facts()->logging_in = true;  // set first: the answer may come before SendLogin returns
    if (impl_->SendLogin(or_empty(id), or_empty(password), rights_wanted)) return 1;
    impl_->facts()->logging_in = false;
    return 0;
}

int ZnSession::LoginSync(const char16_t* id, const char16_t* password, int rights_wanted,
                         ZNGUID& passport) {
    const Body answer =
        call(kPkLogin, impl_->login_body(or_empty(id), or_empty(password), rights_wanted));
    const auto login = answer ? read_body<PKB_LOGIN_RSP>(*answer) : std::nullopt;
    const auto facts = impl_->facts();
    facts->logged_in = login.has_value();
    if (!login) return 0;
    keep_login(facts, *login);
    passport = login->passport;
    return 1;
}

int ZnSession::IsLogining() { return impl_->IsLogining(); }
int ZnSession::IsLogined() { return impl_->IsLogined(); }
uint32_t ZnSession::GetLoginRcode() { return impl_->facts()->login_result; }

// Refuses a name that is too long for the packet: cut off, it might be somebody else's.
int ZnSession::SwitchLoginId(const char16_t* id, int rights_wanted) {
    if (!id || or_empty(id).size() >= PKB_SWITCH_LOGIN_ID_REQ::kUserSize) return 0;
    return send(kPkSwitchLoginId, write_body(PKB_SWITCH_LOGIN_ID_REQ{id, rights_wanted != 0}));
}

int ZnSession::Logout() { return send(kPkLogout); }
int ZnSession::LogoutSync() { return Logout() && SetPms(Bitmask256()); }

int ZnSession::onAsyncRsp(const PK_HDR* header, const uint8_t* body, int32_t length) {
    const PacketView bytes = body && length > 0 ? PacketView(body, length) : PacketView();
    if (header->code == kPkPing) SendPingAns();
    if (!is_told_to_console(header->code)) return 0;
    if (header->code == response_to(kPkLogin)) note_login(*impl_, header->result, bytes);
    if (header->code == response_to(kPkSwitchLoginId)) note_switch(*impl_, header->result, bytes);

    auto* record = new tagRspSpk{GetIpv4(),
                                 GetPort(),
                                 header->code,
                                 header->result,
                                 bytes.empty() ? nullptr : new uint8_t[bytes.size()],
                                 static_cast<uint32_t>(bytes.size())};
    std::ranges::copy(bytes, record->body);
    SetSpk(record, this);
    const int taken =
        CbFunc(kSessionResponse, reinterpret_cast<Param>(record), reinterpret_cast<Param>(this));
    if (!taken) RemSpk(record, 1);
    return taken;
}

}  // namespace zn
