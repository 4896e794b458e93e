// A console's connection to one recorder of any kind: connects, logs in, sends requests, and hands
// on what the recorder tells.
//
//     ZnSession session;
//     session.SetType(kSessionRecorder);
//     session.SetCbFunc(kSessionResponse, post_to_my_window);
//     ConnectDvrSvr(&session, u"10.0.0.7:12000");  // wait while State() is kConnecting
//     LoginDvrSvr(&session, id, password);         // wait while IsLogining() is 1
//     session.GetSvrInfo();                        // the answer comes to the callback
//
// Callers watch State(), too: IsLogining() stays 1 when the connection ends before the answer.
//
// Results are 1 and 0. One thread connects and closes; any thread may send requests. Callbacks run
// on a thread that several sessions may share: they hand the news to another thread, and never wait
// for it or for a session.
#pragma once

#include <memory>

#include "client/session/response_record.h"
#include "common/text/zn_string.h"
#include "media/base/models.h"
#include "media/core/model/media.h"
#include "services/packets/account_bodies.h"
#include "services/packets/device_bodies.h"
#include "services/packets/status_bodies.h"
#include "services/packets/store_bodies.h"

namespace zn {

class IModuleBase;
class ZnSessionImpl;

enum SessionType : uint32_t {
    kSessionNone = 0,
    kSessionRecorder,      // one of ours, over TCP
    kSessionBackupFolder,  // a native backup, which answers as a recorder does
    kSessionStandAlone,    // a recorder of the MQ family
    kSessionModule,        // whatever an outside module reaches
};

// The login id for a backup folder, and the lowest port in the ipkeys of such folders.
constexpr char16_t kBackupFolderId[] = u"znb";
constexpr uint32_t kFirstBackupFolderPort = 1'000'000;

enum ServerType : uint32_t {
    kServerOurs = 0,
    kServerStandAlone,
    kServerModule,
    kServerNone = 0xFFFFFFFF,
};

enum NetType : uint32_t { kNetLan, kNetDialUp };

enum SessionCallback : uint32_t {
    // `data` is a tagRspSpk*. A callback that returns anything but 0 takes the record; after 0 the
    // session frees it.
    kSessionResponse = 1,
    // The connection has ended. Comes at most once for each connection, and never from an outside
    // module. With kSessionRecorder, it also comes when Close ends the connection, and when one
    // that ConnectAsync has begun fails.
    kSessionEnded = 2,
};
using SessionCbFunc = int (*)(const ipkey& recorder, Param data, Param session);

class ZnSession {
 public:
    ZnSession();           // until SetType it connects to nothing
    virtual ~ZnSession();  // a class that overrides a handler calls Close in its own destructor
    ZnSession(const ZnSession&) = delete;
    ZnSession& operator=(const ZnSession&) = delete;

    // Closes the connection, and sets properties and callbacks back to their first values.
    void SetType(uint32_t type);
    int IsType(uint32_t type) const { return type == type_; }

    // --- The connection. An address is "host:port".
    int ConnectAsync(const char16_t* address, int64_t timeout_ms);
    uint32_t State();  // ConnectionState, of a connection that ConnectAsync has begun
    // Waits, and leaves State at kNotConnected for a recorder of ours.
    int Connect(const char16_t* address, int64_t timeout_ms);
    // With a recorder of ours, returns 1 already while ConnectAsync is still connecting. It returns
    // 0 again only after Close, even when the other end has gone. State() calls Close when it finds
    // that connecting has failed.
    int IsConnected();
    // First sends settings and accounts that wait to be saved, and drops other requests.
    void Close();

    // --- Properties
    uint32_t GetIpv4() const;
    uint32_t GetPort() const;
    // Also sets the port in answers (tagRspSpk) that the console has received but not handled yet.
    void SetPort(uint32_t port);
    uint32_t GetSvrType() const;
    void SetSvrType(uint32_t type);
    void SetNetType(uint32_t type);
    void SetSiteCode(const char16_t* code);
    void SetTelephone(const char16_t* number);
    void SetZnbPath(const char16_t* folder);
    ZNGUID GetPassport() const;
    int GetPms(Bitmask256& rights) const;
    int SetPms(const Bitmask256& rights);

    // --- Callbacks
    void SetCbFunc(uint32_t id, SessionCbFunc callback);  // null removes it
    int CbFunc(uint32_t id, Param data, Param owner);
    virtual int onAsyncRsp(const PK_HDR* header, const uint8_t* body, int32_t length);
    virtual void onDisconnected();

    // --- Logging in
    int Login(const char16_t* id, const char16_t* password, int rights_wanted);
    int LoginSync(const char16_t* id, const char16_t* password, int rights_wanted,
                  ZNGUID& passport);
    int IsLogining();
    int IsLogined();           // the connection's last login was accepted; always 1 with a module
    uint32_t GetLoginRcode();  // the PacketResult of the last Login
    // Returns 0, and sends nothing, when `id` has more than 99 characters.
    int SwitchLoginId(const char16_t* id, int rights_wanted);

    // --- Requests. They return 1 when the request is on its way; packets/codes.h tells what the
    // callback then gets.
    int SendPingAns();
    int GetSvrInfo();
    int GetSvrSysInfo();
    int GetCamSts();
    int GetArmInSts();
    int GetArmOutSts();
    int GetRemoteCount();
    int IsPortUsed(uint32_t port);
    int SetAskFlags(uint64_t flags, uint32_t operation);
    int SystemRebooting();
    int GetLogItem(utime from, utime to, uint16_t level, uint16_t type, int32_t first,
                   int32_t count);
    int GetDateTimeZone();

    int LoadSetup(uint32_t type);
    int GetUserPms(const char16_t* id);
    int GetAccount(uint32_t file);

    int GetTmln(uint64_t cameras, utime from, utime to);
    int GetRecDay(uint64_t cameras, utime from, utime to);
    int GetRecPeriod();
    int IsDbDataExist(uint64_t cameras, utime from, utime to);
    int UpdateLastRecordedTime(uint64_t cameras, utime from, utime to);
    int GetDbStgInfo();
    int GetDbOverwrited();
    int GetStgInfo();
    int SetStgInfo(const DB_ALLOC_ITEM* drives, uint32_t bytes);
    int SetInstRec(uint32_t unused, int32_t camera);
    int GetDevInfo();
    int GetBackupSize(uint64_t cameras, utime from, utime to, uint32_t flags);
    int StartRemoteBackup(const PKB_REMOTE_BACKUP_REQ& job);  // 0 when a text does not fit

    int CmdPtz(int32_t camera, uint32_t command, uint32_t value);
    int ChgVidAdj(int32_t camera, uint32_t item, uint8_t value);
    int RequestPos(int32_t terminal, int32_t camera, utime from, utime to, int32_t first_row,
                   int32_t last_row, const char16_t* text, const char16_t* field,
                   uint32_t rows_per_page);
    int RequestPosItem(uint64_t key, int32_t terminal, utime from, utime to);
    // The callback gets no answer to these.
    int SetSpotDispCam(uint16_t count, const CAM_INFO* places);  // the first 16
    int SetSpotFullEvent(int32_t output, int32_t camera, uint16_t state, int32_t dwell_seconds,
                         int32_t on);
    int SetKpdTopApp(uint16_t application);
    int SetKpdSelCam(int32_t camera);
    int SetKpdAppDiv(uint16_t division);
    int SetKpdAppSts(uint16_t state);

    // --- Requests that wait for their answer: 8 seconds at most, 30 for the log and for new
    // drives. 1 when the recorder has done it and its answer could be read.
    uint32_t GetLastRspCode() const;  // the PacketResult of the last answer to one of them
    int GetSyncComPortInfo(PKB_GET_COMPORT_RSP* ports);
    int GetSyncDateTimeZone(PKB_GET_DTZ_RSP* clock);
    int SetSyncDateTime(utime time, uint16_t mode);
    int SetSyncTimezone(uint32_t zone);
    // `size` receives the record's Size(), or 0 when the type is unknown or the answer is empty.
    int LoadSyncSetup(uint32_t type, uint32_t& size, void* record);
    int SaveSyncSetup(uint32_t type, uint32_t unused, const void* record);
    int GetSyncAccount(uint32_t file, PKB_GET_ACCOUNT_RSP* account);
    int SetSyncAccount(uint32_t flags, uint32_t length, const uint8_t* image);
    int GetSyncStgInfo(PKB_GET_STG_RSP* drives);

    // ---- Only for programs outside the suite
    uint32_t GetType() const { return type_; }
    int IsConnectedAsync();
    int SetSocket(int socket);  // takes over a connected one, and leaves State as Connect does
    int GetLayoutCount();       // how many views suit the recorder: 4, 9, 16 or 36
    ZnStringW GetHost() const;
    uint32_t GetNetType() const;
    ZnStringW GetSiteCode() const;
    ZnStringW GetTelephone() const;
    ZnStringW GetZnbPath() const;
    int SetPassport(const ZNGUID& passport);
    Param GetUserData() const;
    void SetUserData(Param data);
    // What the login tells about this program. A 0 stands for the value that the program has
    // itself.
    void SetAppDesc(uint32_t oem, uint16_t project, uint16_t edition, uint16_t application);
    // Only for kSessionModule with kServerModule.
    void SetModuleBase(IModuleBase* module);
    void SetUserID(const char16_t* id);
    void SetUserPass(const char16_t* password);

    int IsSetCbFunc(uint32_t id) const;
    int Logout();
    int LogoutSync();  // also forgets the rights

    // Requests
    int SendPing();
    int GetSvrVer();
    int GetSvrList();
    int GetComPortInfo();
    int GetHddStatus();
    int SetDateTime(utime time, uint16_t mode);
    int SetTimezone(uint32_t zone);
    int SaveSetup(uint32_t type, uint32_t unused, const void* record);
    int GetSetupPanelDispInfo(int32_t panel);
    int SetAccount(uint32_t flags, uint32_t length, const uint8_t* image);
    int StartBackup(uint32_t address, uint32_t value, const tagBACKUP_INFO* job);
    int StopVip();
    // The callback gets no answer to these.
    int SetCamVip(uint16_t division, uint16_t count, const CAM_INFO* places);
    int SetAlarmOutStsCtrl(int32_t output, uint32_t state);

    // Requests that wait for their answer
    int GetSyncSvrInfo(PKB_SVR_INFO_RSP* info);
    int GetSyncSvrVer(ZNVER* version);
    int GetSyncCamSts(PKB_CAM_STS_RSP* states);
    int SetSyncAskFlags(uint64_t flags, uint32_t operation);
    int GetSyncLogItem(utime from, utime to, uint16_t level, uint16_t type, int32_t first,
                       int32_t count, PKB_LOG_RSP* log);
    int LoadSyncSetupPanelDispInfo(int32_t panel, uint32_t& size, void* record);
    int GetSyncUserPms(const char16_t* id, Bitmask256& rights);
    int GetSyncTmln(uint64_t cameras, utime from, utime to, PKB_TIMELINE_RSP* timeline);
    int GetSyncRecDay(uint64_t cameras, utime from, utime to, PKB_REC_DAY_RSP* days);
    int SetSyncStgInfo(const DB_ALLOC_ITEM* drives, uint32_t bytes);
    int SetSyncInstRec(uint32_t unused, int32_t camera);
    int GetSyncDevInfo(PKB_DEV_INFO_RSP* devices);
    int CmdSyncPtz(int32_t camera, uint32_t command, uint32_t value);
    int StopSyncVip();

 private:
    // Null for a request that could not be built, which is not sent. Empty for one without data.
    using Body = std::optional<PacketBytes>;
    int send(uint32_t code, const Body& body = PacketBytes());
    // Waits for the answer and returns its body. Null without an answer, and when its result is not
    // kResultOk.
    Body call(uint32_t code, const Body& body = PacketBytes());
    void end_transport();

    uint32_t type_ = kSessionNone;
    std::unique_ptr<ZnSessionImpl> impl_;
};

// For callers that may have no session. A null address is this PC, at the session's port.
int ConnectDvrSvr(ZnSession* session, const char16_t* address);
// 0 when the login is on its way, otherwise a PacketResult.
uint32_t LoginDvrSvr(ZnSession* session, const char16_t* id, const char16_t* password);

// ---- Only for programs outside the suite
int IsLoginingDvrSvr(ZnSession* session);
int IsLoginedDvrSvr(ZnSession* session);
uint32_t GetLoginRcodeDvrSvr(ZnSession* session);
int GetLayoutCount(ZnSession* session);  // which must not be null

}  // namespace zn
