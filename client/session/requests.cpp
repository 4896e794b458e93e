// The session's requests: for each its code, its body and, where it waits, where the answer goes.
#include <algorithm>

#include "client/session/line/limits.h"
#include "client/session/transport.h"
#include "common/time/utime.h"
#include "config/panel_states/setup_panel_manager.h"
#include "config/setup_manager.h"
#include "services/packets/log_query.h"

namespace zn {
namespace {

using Body = std::optional<PacketBytes>;

// A recorder ends the connection when a packet is longer.
bool can_travel(const Body& body) { return body && body->size() + sizeof(PK_HDR) <= kLargestBody; }

PacketBytes range(uint64_t cameras, utime from, utime to) {
    return write_body(PKB_RANGE_REQ{cameras, from, to});
}

// Sends the time zone, too, because the recorder counts days in the console's zone.
PacketBytes days_of(uint64_t cameras, utime from, utime to) {
    TIME_ZONE_INFORMATION zone{};
    gettimezoneinformation(&zone);
    return write_body(PKB_REC_DAY_REQ{{cameras, from, to}, zone});
}

Body setup_to_save(uint32_t type, const void* record) {
    Body image = setup_image(type, record);
    if (!image) return std::nullopt;
    return write_body(PKB_SET_CFG_REQ{type, std::move(*image)});
}

Body user_name(const char16_t* id) {
    if (!id || !*id) return std::nullopt;
    return write_body(PKB_USER_PMS_REQ{id});
}

Body account_image(uint32_t flags, uint32_t length, const uint8_t* image) {
    if (!image && length) return std::nullopt;
    return write_body(PKB_SET_ACCOUNT_REQ{flags, {image, image + length}});
}

Body drive_list(const DB_ALLOC_ITEM* drives, uint32_t bytes) {
    if (!drives || bytes < sizeof *drives) return std::nullopt;
    return write_body(PKB_SET_STG_REQ{{drives, drives + bytes / sizeof *drives}});
}

std::vector<CAM_INFO> list_of(const CAM_INFO* places, size_t count) {
    return places ? std::vector(places, places + count) : std::vector<CAM_INFO>(count);
}

template <class Record>
int unpack(const Body& answer, Record* record) {
    return answer && PkbPtrMapping(answer->data(), answer->size(), record);
}

int load_image(SetupRepository&& forms, const Body& answer, uint32_t type, uint32_t& size,
               void* record) {
    PKB_GET_CFG_RSP setup;
    if (!unpack(answer, &setup)) return 0;
    size = forms.LoadFromMemory(record, type, setup.image.data(), setup.image.size(), 1);
    return 1;
}

}  // namespace

int ZnSession::send(uint32_t code, const Body& body) {
    return can_travel(body) && impl_->SendRequest(code, *body);
}

Body ZnSession::call(uint32_t code, const Body& body) {
    if (!can_travel(body)) return std::nullopt;
    const bool slow = code == kPkGetLogItem || code == kPkSetStgInfo;
    auto answer = impl_->Call(code, *body, slow ? line_limits.slow_answer : line_limits.answer);
    if (!answer) return std::nullopt;
    impl_->facts()->last_result = answer->result;
    if (answer->result != kResultOk) return std::nullopt;
    return std::move(answer->body);
}

// --- The recorder -------------------------------------------------------------------------------

int ZnSession::SendPing() { return send(kPkPing); }
int ZnSession::SendPingAns() { return send(kPkPingAnswer); }
int ZnSession::GetSvrInfo() { return send(kPkGetSvrInfo); }
int ZnSession::GetSvrVer() { return send(kPkGetSvrVer); }
int ZnSession::GetSvrSysInfo() { return send(kPkGetSvrSysInfo); }
int ZnSession::GetSvrList() { return send(kPkGetSvrList); }
int ZnSession::GetCamSts() { return send(kPkGetCamSts); }
int ZnSession::GetArmInSts() { return send(kPkGetArmInSts); }
int ZnSession::GetArmOutSts() { return send(kPkGetArmOutSts); }
int ZnSession::GetComPortInfo() { return send(kPkGetComPortInfo); }
int ZnSession::GetHddStatus() { return send(kPkGetHddStatus); }
int ZnSession::GetRemoteCount() { return send(kPkGetRemoteCount); }
int ZnSession::GetDateTimeZone() { return send(kPkGetDateTimeZone); }
int ZnSession::SystemRebooting() { return send(kPkSystemRebooting); }
int ZnSession::IsPortUsed(uint32_t port) { return send(kPkIsPortUsed, write_body(port)); }
int ZnSession::SetTimezone(uint32_t zone) { return send(kPkSetTimezone, write_body(zone)); }

int ZnSession::SetAskFlags(uint64_t flags, uint32_t operation) {
    return send(kPkSetAskFlags, write_body(PKB_ASK_FLAGS_REQ{flags, operation}));
}

int ZnSession::GetLogItem(utime from, utime to, uint16_t level, uint16_t type, int32_t first,
                          int32_t count) {
    return send(kPkGetLogItem, write_body(LogQuery{{from, to, level, type, first, count}, true}));
}

int ZnSession::SetDateTime(utime time, uint16_t mode) {
    return send(kPkSetDateTime, write_body(PKB_SET_DATE_TIME_REQ{time, mode}));
}

int ZnSession::GetSyncSvrInfo(PKB_SVR_INFO_RSP* info) {
    return info && unpack(call(kPkGetSvrInfo), info);
}

int ZnSession::GetSyncSvrVer(ZNVER* version) {
    if (!version) return 0;
    const Body answer = call(kPkGetSvrVer);
    return answer && answer->size() == sizeof *version && unpack(answer, version);
}

int ZnSession::GetSyncCamSts(PKB_CAM_STS_RSP* states) {
    return states && unpack(call(kPkGetCamSts), states);
}

int ZnSession::GetSyncComPortInfo(PKB_GET_COMPORT_RSP* ports) {
    return ports && unpack(call(kPkGetComPortInfo), ports);
}

int ZnSession::SetSyncAskFlags(uint64_t flags, uint32_t operation) {
    return call(kPkSetAskFlags, write_body(PKB_ASK_FLAGS_REQ{flags, operation})).has_value();
}

int ZnSession::GetSyncLogItem(utime from, utime to, uint16_t level, uint16_t type, int32_t first,
                              int32_t count, PKB_LOG_RSP* log) {
    const LogQuery request{{from, to, level, type, first, count}, true};
    return log && unpack(call(kPkGetLogItem, write_body(request)), log);
}

int ZnSession::GetSyncDateTimeZone(PKB_GET_DTZ_RSP* clock) {
    return clock && unpack(call(kPkGetDateTimeZone), clock);
}

int ZnSession::SetSyncDateTime(utime time, uint16_t mode) {
    return call(kPkSetDateTime, write_body(PKB_SET_DATE_TIME_REQ{time, mode})).has_value();
}

int ZnSession::SetSyncTimezone(uint32_t zone) {
    return call(kPkSetTimezone, write_body(zone)).has_value();
}

// --- Settings and accounts ----------------------------------------------------------------------

// A stand-alone recorder cannot be asked for settings. Its cameras' settings come unasked, after
// the answer to GetSvrInfo.
int ZnSession::LoadSetup(uint32_t type) {
    return GetSvrType() != kServerStandAlone && send(kPkLoadSetup, write_body(type));
}

int ZnSession::SaveSetup(uint32_t type, uint32_t, const void* record) {
    return send(kPkSaveSetup, setup_to_save(type, record));
}

int ZnSession::GetSetupPanelDispInfo(int32_t panel) {
    return send(kPkGetSetupPanelDispInfo, write_body(panel));
}

int ZnSession::GetUserPms(const char16_t* id) { return send(kPkGetUserPms, user_name(id)); }
int ZnSession::GetAccount(uint32_t file) { return send(kPkGetAccount, write_body(file)); }

int ZnSession::SetAccount(uint32_t flags, uint32_t length, const uint8_t* image) {
    return send(kPkSetAccount, account_image(flags, length, image));
}

int ZnSession::LoadSyncSetup(uint32_t type, uint32_t& size, void* record) {
    return record &&
           load_image(SetupManager(), call(kPkLoadSetup, write_body(type)), type, size, record);
}

int ZnSession::LoadSyncSetupPanelDispInfo(int32_t panel, uint32_t& size, void* record) {
    if (!record) return 0;
    const Body answer = call(kPkGetSetupPanelDispInfo, write_body(panel));
    return load_image(SetupPanelManager(), answer, panel, size, record);
}

int ZnSession::SaveSyncSetup(uint32_t type, uint32_t, const void* record) {
    return call(kPkSaveSetup, setup_to_save(type, record)).has_value();
}

int ZnSession::GetSyncUserPms(const char16_t* id, Bitmask256& rights) {
    PKB_USER_PMS_RSP user;
    if (!unpack(call(kPkGetUserPms, user_name(id)), &user)) return 0;
    rights = user.rights;
    return 1;
}

// The recorder tells a failure by an empty file, not by its result.
int ZnSession::GetSyncAccount(uint32_t file, PKB_GET_ACCOUNT_RSP* account) {
    return account && unpack(call(kPkGetAccount, write_body(file)), account) &&
           !account->image.empty();
}

int ZnSession::SetSyncAccount(uint32_t flags, uint32_t length, const uint8_t* image) {
    return call(kPkSetAccount, account_image(flags, length, image)).has_value();
}

// --- Recordings and backups ---------------------------------------------------------------------

int ZnSession::GetRecPeriod() { return send(kPkGetRecPeriod); }
int ZnSession::GetDbStgInfo() { return send(kPkGetDbStgInfo); }
int ZnSession::GetDbOverwrited() { return send(kPkGetDbOverwrited); }
int ZnSession::GetStgInfo() { return send(kPkGetStgInfo); }
int ZnSession::GetDevInfo() { return send(kPkGetDevInfo); }

int ZnSession::GetTmln(uint64_t cameras, utime from, utime to) {
    return send(kPkGetTmln, range(cameras, from, to));
}

int ZnSession::GetRecDay(uint64_t cameras, utime from, utime to) {
    return send(kPkGetRecDay, days_of(cameras, from, to));
}

int ZnSession::IsDbDataExist(uint64_t cameras, utime from, utime to) {
    return send(kPkIsDbDataExist, range(cameras, from, to));
}

int ZnSession::UpdateLastRecordedTime(uint64_t cameras, utime from, utime to) {
    return send(kPkUpdateLastRecordedTime, write_body(PKB_UPDATE_RECORDED_REQ{cameras, from, to}));
}

int ZnSession::SetStgInfo(const DB_ALLOC_ITEM* drives, uint32_t bytes) {
    return send(kPkSetStgInfo, drive_list(drives, bytes));
}

int ZnSession::SetInstRec(uint32_t unused, int32_t camera) {
    return send(kPkSetInstRec, write_body(PKB_INST_REC_REQ{unused, camera}));
}

int ZnSession::GetBackupSize(uint64_t cameras, utime from, utime to, uint32_t flags) {
    return send(kPkGetBackupSize, write_body(PKB_BACKUP_SIZE_REQ{{cameras, from, to}, flags}));
}

int ZnSession::StartBackup(uint32_t address, uint32_t value, const tagBACKUP_INFO* job) {
    return job && send(kPkStartBackup, write_body(PKB_START_BACKUP_REQ{address, value, *job}));
}

// Refuses a job whose texts are too long for the packet: with its path or password cut off, it
// would be another job.
int ZnSession::StartRemoteBackup(const PKB_REMOTE_BACKUP_REQ& job) {
    const PacketBytes body = write_body(job);
    return read_body<PKB_REMOTE_BACKUP_REQ>(body) == job && send(kPkStartRemoteBackup, body);
}

int ZnSession::GetSyncTmln(uint64_t cameras, utime from, utime to, PKB_TIMELINE_RSP* timeline) {
    return timeline && unpack(call(kPkGetTmln, range(cameras, from, to)), timeline);
}

int ZnSession::GetSyncRecDay(uint64_t cameras, utime from, utime to, PKB_REC_DAY_RSP* days) {
    return days && unpack(call(kPkGetRecDay, days_of(cameras, from, to)), days);
}

int ZnSession::GetSyncStgInfo(PKB_GET_STG_RSP* drives) {
    return drives && unpack(call(kPkGetStgInfo), drives);
}

int ZnSession::SetSyncStgInfo(const DB_ALLOC_ITEM* drives, uint32_t bytes) {
    return call(kPkSetStgInfo, drive_list(drives, bytes)).has_value();
}

int ZnSession::SetSyncInstRec(uint32_t unused, int32_t camera) {
    return call(kPkSetInstRec, write_body(PKB_INST_REC_REQ{unused, camera})).has_value();
}

int ZnSession::GetSyncDevInfo(PKB_DEV_INFO_RSP* devices) {
    return devices && unpack(call(kPkGetDevInfo), devices);
}

// --- Devices ------------------------------------------------------------------------------------

int ZnSession::StopVip() { return send(kPkStopVip); }
int ZnSession::SetKpdSelCam(int32_t camera) { return send(kPkSetKpdSelCam, write_body(camera)); }
int ZnSession::SetKpdAppSts(uint16_t state) { return send(kPkSetKpdAppSts, write_body(state)); }

int ZnSession::SetKpdTopApp(uint16_t application) {
    return send(kPkSetKpdTopApp, write_body(application));
}

int ZnSession::SetKpdAppDiv(uint16_t division) {
    return send(kPkSetKpdAppDiv, write_body(division));
}

int ZnSession::CmdPtz(int32_t camera, uint32_t command, uint32_t value) {
    return send(kPkCmdPtz, write_body(PKB_PTZ_REQ{camera, command, value}));
}

int ZnSession::ChgVidAdj(int32_t camera, uint32_t item, uint8_t value) {
    return send(kPkChgVidAdj, write_body(PKB_VID_ADJ_REQ{camera, item, value}));
}

int ZnSession::SetCamVip(uint16_t division, uint16_t count, const CAM_INFO* places) {
    return send(kPkSetCamVip, write_body(PKB_CAM_VIP_REQ{division, list_of(places, count)}));
}

int ZnSession::SetSpotDispCam(uint16_t count, const CAM_INFO* places) {
    const PKB_SPOT_DISP_CAM_REQ request{
        list_of(places, std::min<size_t>(count, kMostCameraPlaces))};
    return send(kPkSetSpotDispCam, write_body(request));
}

int ZnSession::SetSpotFullEvent(int32_t output, int32_t camera, uint16_t state,
                                int32_t dwell_seconds, int32_t on) {
    const PKB_SPOT_FULL_EVENT_REQ request{output, camera, state, dwell_seconds, on};
    return send(kPkSetSpotFullEvent, write_body(request));
}

int ZnSession::SetAlarmOutStsCtrl(int32_t output, uint32_t state) {
    return send(kPkSetAlarmOutStsCtrl, write_body(PKB_ALARM_OUT_REQ{output, state}));
}

int ZnSession::RequestPos(int32_t terminal, int32_t camera, utime from, utime to, int32_t first_row,
                          int32_t last_row, const char16_t* text, const char16_t* field,
                          uint32_t rows_per_page) {
    PKB_POS_TRS_REQ request{terminal, camera, from, to, first_row, last_row, {}, {}, rows_per_page};
    if (text) request.text = text;
    if (field) request.field = field;
    return send(kPkRequestPos, write_body(request));
}

int ZnSession::RequestPosItem(uint64_t key, int32_t terminal, utime from, utime to) {
    return send(kPkRequestPosItem, write_body(PKB_POS_TRS_ITEM_REQ{key, terminal, from, to}));
}

int ZnSession::CmdSyncPtz(int32_t camera, uint32_t command, uint32_t value) {
    PKB_PTZ_REQ request{camera, command, value};
    return unpack(call(kPkCmdPtz, write_body(request)), &request);
}

int ZnSession::StopSyncVip() { return call(kPkStopVip).has_value(); }

}  // namespace zn
