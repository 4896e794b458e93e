#include "server/engine/requests/request_table.h"

#include <algorithm>

#include "server/engine/network/handler.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/requests/handlers.h"

namespace zn {
namespace {

using namespace requests;

// Calls a handler with the body that it takes. The type of the body says how long it must be at
// least.
bool call_with(bool (*handler)(Request&), Request& request, PacketView) { return handler(request); }

template <class Body>
bool call_with(bool (*handler)(Request&, const Body&), Request& request, PacketView bytes) {
    const std::optional<Body> body = read_body<Body>(bytes);
    return body && handler(request, *body);
}

template <auto handler>
bool call(Request& request, PacketView body) {
    return call_with(handler, request, body);
}

// For requests by which a console tells the keypads what it shows, or ends the pictures on the
// board's own screen. Consoles on other PCs are answered, but change nothing.
template <auto handler>
bool call_here(Request& request, PacketView body) {
    return request.client.is_local() ? call<handler>(request, body) : request.Answer();
}

struct Row {
    PK_CODE code;
    AnyRight rights;  // a peer on another PC needs one of these
    bool (*handle)(Request&, PacketView body);
};

constexpr AnyRight kMaySearch = {PMS_WATCH_PLB,  PMS_WATCH_BACKUP, PMS_PLB_LOGIN,
                                 PMS_PLB_BACKUP, PMS_SET_BACKUP,   PMS_SET_LOGIN};
constexpr AnyRight kMayStartBackup = {PMS_WATCH_BACKUP, PMS_PLB_BACKUP};
constexpr AnyRight kMayShowPictures = {PMS_WATCH_LOGIN, PMS_PLB_LOGIN, PMS_SET_LOGIN};

// Requests without a row, such as a logout or a ping, are ignored and get no answer.
constexpr Row kControlProcTable[] = {
    {kPkLogin, kLoggedIn, log_in},
    {kPkSwitchLoginId, kLoggedIn, call<switch_login_id>},
    {kPkSetAskFlags, kLoggedIn, call<set_ask_flags>},

    {kPkGetUserPms, kLoggedIn, call<get_user_rights>},
    {kPkGetAccount, {PMS_SET_USER}, call<get_account>},
    {kPkSetAccount, {PMS_SET_USER}, call<set_account>},

    {kPkLoadSetup, kLoggedIn, call<load_setup>},
    {kPkSaveSetup, kLoggedIn, call<save_setup>},
    {kPkGetSetupPanelDispInfo, kLoggedIn, call<load_setup_panel>},

    {kPkGetSvrInfo, kLoggedIn, call<get_server_info>},
    {kPkGetSvrVer, kLoggedIn, call<get_server_version>},
    {kPkGetSvrSysInfo, kLoggedIn, call<get_system_info>},
    {kPkGetCamSts, kLoggedIn, call<get_camera_states>},
    {kPkGetArmInSts, kLoggedIn, call<get_alarm_inputs>},
    {kPkGetArmOutSts, kLoggedIn, call<get_alarm_outputs>},
    {kPkGetComPortInfo, kLoggedIn, call<get_serial_ports>},
    {kPkGetHddStatus, kLoggedIn, call<get_disk_health>},
    {kPkIsPortUsed, kLoggedIn, call<is_port_used>},
    {kPkGetRemoteCount, kLoggedIn, call<get_remote_count>},
    {kPkGetSvrList, kLoggedIn, call<get_server_list>},

    {kPkGetLogItem, {PMS_SET_SYSSET}, call<get_log>},
    {kPkGetDateTimeZone, kLoggedIn, call<get_date_time_zone>},
    {kPkSetDateTime, {PMS_SET_DATETIME}, call<set_date_time>},
    {kPkSetTimezone, {PMS_SET_DATETIME}, call<set_time_zone>},
    {kPkSystemRebooting, {PMS_SVR_STOP, PMS_SET_SYSSET}, call<reboot>},

    {kPkGetTmln, kMaySearch, call<get_timeline>},
    {kPkGetRecDay, kMaySearch, call<get_recorded_days>},
    {kPkGetRecPeriod, kMaySearch, call<get_recorded_period>},
    {kPkIsDbDataExist, kMaySearch, call<is_anything_recorded>},
    {kPkUpdateLastRecordedTime, kMaySearch, call<update_recorded_time>},
    {kPkGetDbStgInfo, kLoggedIn, call<get_store_figures>},
    {kPkGetDbOverwrited, kLoggedIn, call<get_overwriting>},
    {kPkGetStgInfo, {PMS_SVR_DBALLOC, PMS_SET_SYSINFO, PMS_SET_POS}, call<get_drives>},
    {kPkSetStgInfo, {PMS_SVR_DBALLOC}, call<set_drives>},
    {kPkSetInstRec, {PMS_WATCH_IREC}, call<toggle_instant_recording>},

    {kPkGetDevInfo, kMayBackUp, call<get_backup_devices>},
    {kPkGetBackupSize, kMayBackUp, call<get_backup_size>},
    {kPkStartBackup, kMayStartBackup, call<start_backup_elsewhere>},
    {kPkStartRemoteBackup, kMayStartBackup, call<start_backup_here>},

    {kPkCmdPtz, {PMS_WATCH_PTZ}, call<turn_camera>},
    {kPkRequestPos, {PMS_PLB_LOGIN}, call<find_transactions>},
    {kPkRequestPosItem, {PMS_PLB_LOGIN}, call<get_receipt>},
    {kPkSetSpotFullEvent, {PMS_WATCH_PTZ}, call<show_on_spot_output>},
    {kPkSetSpotDispCam, kMayShowPictures, call<show_on_spot_monitor>},
    {kPkSetKpdTopApp, kMayShowPictures, call_here<note_top_application>},
    {kPkSetKpdSelCam, kMayShowPictures, call_here<note_selected_camera>},
    {kPkSetKpdAppDiv, kMayShowPictures, call_here<note_division>},
    {kPkSetKpdAppSts, kMayShowPictures, call_here<note_application_status>},
    {kPkSetCamVip, kMayShowPictures, call<show_on_board>},
    {kPkStopVip, kMayShowPictures, call_here<stop_showing_on_board>},
    {kPkChgVidAdj, {PMS_SET_CAM}, call<adjust_picture>},
};

// Requests that change nothing, and whose answers cost memory or time. So each address gets only a
// few of these answers at a time.
constexpr PK_CODE kQuestions[] = {
    kPkLoadSetup,  kPkGetSetupPanelDispInfo, kPkGetAccount,    kPkGetLogItem, kPkGetTmln,
    kPkGetRecDay,  kPkGetRecPeriod,          kPkIsDbDataExist, kPkGetStgInfo, kPkGetDevInfo,
    kPkRequestPos, kPkGetBackupSize,         kPkRequestPosItem};

// Waits until the peer's address may have another answer: a PC that asks on many connections and
// reads no answer would otherwise use up the memory. Meanwhile, ends those connections from the
// address that have left answers unread for 10 seconds, so that others behind the same address get
// theirs. False when the peer leaves while it waits.
bool has_room_for_answer(ZnSvrHandler& handler, ZnClient& client, Quota::Share& room) {
    constexpr int64_t kLookMs = 50, kLongestDeafness = 10'000;
    for (; !client.has_left(); client.Pause(kLookMs)) {
        if (client.is_local()) return true;
        room = handler.answers_by_address().Take(client.address_text(), 1);
        if (room) return true;
        for (const auto& other : handler.ctx().clients().All()) {
            const bool is_beside = other->address() == client.address() && other->is_console();
            if (is_beside && other->is_deaf(kLongestDeafness)) other->End();
        }
    }
    return false;
}

}  // namespace

bool handle_control_request(Connection& connection, uint32_t code, PacketView body) {
    const Row* const row = std::ranges::find(kControlProcTable, code, &Row::code);
    if (row == std::end(kControlProcTable)) return true;
    ZnSvrHandler& handler = connection.handler();
    ZnClient& client = *connection.client();
    const bool is_login = code == kPkLogin;
    if (!is_login && !client.control_login) return false;
    Quota::Share room;
    if (std::ranges::count(kQuestions, code) && !has_room_for_answer(handler, client, room))
        return true;
    Request request{handler.ctx(), handler, connection, client, Access::Of(handler.ctx(), client),
                    code};
    return (is_login || request.access.HasAny(row->rights)) && row->handle(request, body);
}

}  // namespace zn
