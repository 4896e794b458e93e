// Who is at the other end of a control connection, and what he wants to be told.
#include "common/ciphers/shared_keys.h"
#include "common/time/clocks.h"
#include "platform/machine/options.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/server_accounts.h"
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

bool may_try(Request& request, const std::u16string& user, const std::u16string& password) {
    if (request.client.is_local() || !request.ctx.accounts().Lock()->IsExistUser(user.c_str()))
        return true;
    const Guesses::Answer answer =
        request.handler.guesses().Try(user, password, request.client.address(), hqtime_now_ms());
    if (answer == Guesses::Answer::kTooManyNow) {
        request.ctx.log().WriteLog(
            kLogCritical, kLogNetwork,
            u"Somebody is guessing the password of %s from other PCs. He gets one try a minute "
            u"now, and so does %s on a PC that is new to the recorder.",
            user, user);
    }
    return answer == Guesses::Answer::kMayTry;
}

Verdict check_account(Request& request, const std::optional<std::u16string>& user,
                      const std::optional<std::u16string>& password) {
    // Only the log tells why: the answer must not help to find out the keys.
    if (!user || !password)
        return {kResultUnknownUser, u"unreadable login, perhaps enciphered with other keys"};
    if (!may_try(request, *user, *password))
        return {kResultTooManyConnections, u"too many wrong passwords"};
    const Verdict verdict =
        verdict_of(request.ctx.accounts().Lock()->UserCheckPwd(user->c_str(), password->c_str()));
    if (verdict.result == kResultUnknownUser || verdict.result == kResultWrongPassword) {
        return verdict;
    }
    // Unless "options" allows it, nobody logs in from another PC as a user without a password, like
    // the guest, or "admin" at first.
    if (password->empty() && !request.client.is_local() && !platform::options().empty_passwords) {
        return {kResultWrongPassword, u"no password, from another PC"};
    }
    return verdict;
}

// A program that is not admitted is told so, whatever else is wrong.
Verdict check_program(Request& request, const PeerLogin& login, Verdict so_far) {
    if (request.connection.control().identity.oem != GetZnOem())
        return {kResultOtherOem, so_far.reason};
    const PacketResult admission = admission_of_program(request.ctx, login);
    if (admission == kResultOk) return so_far;
    if (admission == kResultWebRefused) return {admission, u"rejected web dvr"};
    return {admission, request.ctx.GetOemType() == kOemKro ? u"rejected vms" : u"rejected cms"};
}

bool refuse(Request& request, const Verdict& verdict) {
    if (verdict.reason) {
        const std::u16string text = platform::format(u"Client is denied(%s). IP: = %s",
                                                     verdict.reason, request.client.address_text());
        const bool is_told =
            request.client.is_local() || request.handler.refusals().IsTold(text, hqtime_now_ms());
        request.ctx.log().WriteLog(kLogNormal, kLogNetwork, u"%s",
                                   is_told ? text : u"Clients are denied, from many addresses.");
    }
    request.client.refused = !request.client.is_local();
    request.Answer(PKB_LOGIN_RSP{}, verdict.result);
    request.client.End();
    return true;
}

// False when too many logins of this address are in line already.
bool wait_for_turn(Request& request) {
    if (request.client.is_local()) return true;
    const auto wait =
        request.handler.refusals().TakePlace(request.client.address(), hqtime_now_ms());
    if (wait) request.client.Pause(*wait);
    return wait.has_value();
}

// Sets the connection's login, and puts the rights of this login into the answer. They are sent
// only if `rights_wanted` is set.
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

    const PeerLogin login{user.value_or(u""), user.value_or(u""), password.value_or(u""),
                          state.identity.project, state.identity.application};

    if (!wait_for_turn(request)) return refuse(request, verdict_of(kResultTooManyConnections));
    Verdict verdict = verdict_of(request.connection.Admission());
    if (verdict.result == kResultOk) verdict = check_account(request, user, password);
    verdict = check_program(request, login, verdict);
    if (verdict.result == kResultOk) {
        const bool is_administrator = request.ctx.accounts().Lock()->IsAdmin(login.user.c_str(), 1);
        verdict = verdict_of(request.connection.Admit(is_administrator));
    }
    if (verdict.result != kResultOk) return refuse(request, verdict);

    if (!request.client.is_local()) {
        request.handler.refusals().Accept(request.client.address());
        request.handler.guesses().Accept(login.user, request.client.address());
    }
    PKB_LOGIN_RSP answer;
    become(request, login, body->rights_wanted, answer);
    answer.passport = state.passport =
        request.handler.passports().ForLogin(request.connection.client());
    request.client.control_login = true;
    return request.Answer(answer);
}

// The request has no password. So a user on another PC can only switch to the guest, and back to
// himself.
bool switch_login_id(Request& request, const PKB_SWITCH_LOGIN_ID_REQ& body) {
    PKB_SWITCH_LOGIN_ID_RSP answer;
    PeerLogin login = request.client.login();
    login.user = body.user;
    {
        const auto accounts = request.ctx.accounts().Lock();
        const ZNUSER* const account = accounts->GetUser(body.user.c_str());
        if (request.client.is_local()) {
            login.proven = body.user;
            login.password = account ? account->password : u"";
        }
        if ((body.user != login.proven || !account) && body.user != shared_keys().guest_login) {
            return request.Answer(answer, kResultUnknownUser);
        }
    }
    become(request, login, body.rights_wanted, answer);
    return request.Answer(answer);
}

bool set_ask_flags(Request& request, const PKB_ASK_FLAGS_REQ& body) {
    const uint32_t flags = static_cast<uint32_t>(body.flags);  // the upper word selects nothing
    // Refused only when the user may have none of these flags. Consoles ask for all that they can
    // show, and get those that are allowed.
    if (body.operation != kAskRemove && flags && !(flags & request.access.AskFlags())) return false;
    std::atomic<uint32_t>& asked = request.client.asked;
    if (body.operation == kAskReplace) asked = flags;
    if (body.operation == kAskAdd) asked |= flags;
    if (body.operation == kAskRemove) asked &= ~flags;
    apply_rights(request.ctx, request.client);
    return request.Answer();
}

}  // namespace zn::requests
