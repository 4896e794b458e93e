// Who is at the other end of a control connection, and what he wants to be told.
#include "common/ciphers/shared_keys.h"
#include "common/time/clocks.h"
#include "config/records/network.h"
#include "platform/machine/options.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/server_accounts.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/network/handler.h"
#include "server/engine/network/peers/passports.h"
#include "server/engine/requests/handlers.h"
#include "services/identity/app_id.h"

namespace zn::requests {
namespace {

struct Verdict {
    PacketResult result = kResultOk;
    const char16_t* reason = nullptr;  // for the log
};

Verdict verdict_of(Account::CheckPwd check) {
    switch (check) {
        case Account::kAccepted:
            return {};
        case Account::kNoSuchUser:
            return {kResultUnknownUser, u"User not found"};
        case Account::kWrongPassword:
            return {kResultWrongPassword, u"invalid password"};
        case Account::kDisabled:
            return {kResultUserDisabled, u"disable user"};
        case Account::kOutsidePeriod:
            return {kResultOutsideTerm, u"not usable term"};
        case Account::kOutsideHours:
            return {kResultOutsideHours, u"not usable time"};
        case Account::kPasswordExpired:
            return {kResultPasswordExpired, u"password expired"};
        default:
            return {kResultAccountError, u"8"};
    }
}

Verdict verdict_of(PacketResult admission) {
    if (admission == kResultOk) return {};
    return {admission,
            admission == kResultNoRemoteConnections ? u"no connection" : u"excess of connection"};
}

Verdict check_account(Request& request, const std::optional<std::u16string>& user,
                      const std::optional<std::u16string>& password) {
    // Only the log tells why: the answer must not help to find out the keys.
    if (!user || !password)
        return {kResultUnknownUser, u"unreadable login, perhaps enciphered with other keys"};
    const Verdict verdict =
        verdict_of(request.ctx.accounts().Lock()->UserCheckPwd(user->c_str(), password->c_str()));
    if (verdict.result == kResultUnknownUser || verdict.result == kResultWrongPassword) {
        return verdict;
    }
    // The guest has none, and neither has "admin" as it is delivered.
    if (password->empty() && !request.client.is_local() && !platform::options().empty_passwords) {
        return {kResultWrongPassword, u"no password, from another PC"};
    }
    return verdict;
}

// A program that is not wanted is refused as such, whatever else is wrong.
Verdict check_program(Request& request, Verdict so_far) {
    const ClientIdentity& program = request.connection.control().identity;
    if (program.oem != GetZnOem()) return {kResultOtherOem, so_far.reason};
    const auto network = request.ctx.settings().Get<cfgSET_NETINFO>();
    if (program.application == kAppWebWatch) {
        if (!network->bAllowWebDVR) return {kResultWebRefused, u"rejected web dvr"};
    } else if (program.project == kProjectCms && !network->bAllowCMS) {
        return {kResultCmsRefused,
                request.ctx.GetOemType() == kOemKro ? u"rejected vms" : u"rejected cms"};
    }
    return so_far;
}

bool refuse(Request& request, const Verdict& verdict) {
    const uint32_t address = request.client.address();
    const int64_t now = hqtime_now_ms();
    Refusals& refusals = request.handler.refusals();
    if (verdict.reason && (request.client.is_local() || refusals.IsNamed(address, now))) {
        request.ctx.log().WriteLog(kLogNormal, kLogNetwork, u"Client is denied(%s). IP: = %s",
                                   verdict.reason, request.client.address_text());
    } else if (verdict.reason) {  // always the same text, of which the log makes one line a minute
        request.ctx.log().WriteLog(kLogNormal, kLogNetwork,
                                   u"Clients are denied, from more than a hundred addresses.");
    }
    if (!request.client.is_local()) {
        request.client.refused = true;
        request.client.Pause(refusals.Count(address, now));
    }
    request.Answer(PKB_LOGIN_RSP{}, verdict.result);
    request.client.End();
    return true;
}

// Fills in the rights of the answer, if they were wanted.
template <class Body>
void become(Request& request, const PeerLogin& login, uint8_t rights_wanted, Body& answer) {
    request.client.set_login(login);
    apply_rights(request.ctx, request.client);
    if (!request.ctx.accounts().Lock()->IsExistUser(login.user.c_str())) return;
    answer.rights = Access::Of(request.ctx, login).rights();
    answer.has_rights = rights_wanted;
}

}  // namespace

bool log_in(Request& request, PacketView bytes) {
    ControlState& state = request.connection.control();
    const std::optional<PKB_LOGIN_REQ> body = read_body<PKB_LOGIN_REQ>(bytes);
    if (body && body->identity) state.identity = *body->identity;
    const auto user = body ? decipher_login_text(body->user) : std::nullopt;
    const auto password = body ? decipher_login_text(body->password) : std::nullopt;

    Verdict verdict = verdict_of(request.connection.Admission());
    if (verdict.result == kResultOk) verdict = check_account(request, user, password);
    verdict = check_program(request, verdict);
    if (verdict.result == kResultOk) verdict = verdict_of(request.connection.Admit());
    if (verdict.result != kResultOk) return refuse(request, verdict);

    PKB_LOGIN_RSP answer;
    become(request, {*user, *user}, body->rights_wanted, answer);
    answer.passport = state.passport =
        request.handler.passports().ForLogin(request.connection.client());
    request.client.application = state.identity.application;
    request.client.control_login = true;
    return request.Answer(answer);
}

// No password comes with it: another PC can only go down to the guest, and back.
bool switch_login_id(Request& request, const PKB_SWITCH_LOGIN_ID_REQ& body) {
    PKB_SWITCH_LOGIN_ID_RSP answer;
    const std::u16string proven =
        request.client.is_local() ? body.user : request.client.login().proven;
    const bool exists = request.ctx.accounts().Lock()->IsExistUser(body.user.c_str());
    if ((body.user != proven || !exists) && body.user != shared_keys().guest_login) {
        return request.Answer(answer, kResultUnknownUser);
    }
    become(request, {body.user, proven}, body.rights_wanted, answer);
    return request.Answer(answer);
}

bool set_ask_flags(Request& request, const PKB_ASK_FLAGS_REQ& body) {
    const uint32_t flags = static_cast<uint32_t>(body.flags);  // the upper word selects nothing
    if (body.operation != kAskRemove && flags & ~request.access.AskFlags()) return false;
    std::atomic<uint32_t>& asked = request.client.asked;
    if (body.operation == kAskReplace) asked = flags;
    if (body.operation == kAskAdd) asked |= flags;
    if (body.operation == kAskRemove) asked &= ~flags;
    apply_rights(request.ctx, request.client);
    return request.Answer();
}

}  // namespace zn::requests
