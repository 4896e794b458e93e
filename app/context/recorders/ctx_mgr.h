// Keeps a console connected to its recorders. A recorder is pending (connecting, logging in, or
// waiting for the next try) until its login is accepted; only then it is in the map.
//
// A recorder that is lost becomes pending again, and the manager tries it without end, unless it
// refuses the login. So the console just handles kCtxRemoved and, some day, kCtxLoggedIn once more.
// The recorder of this PC is tried without end even before its first login.
//
// For the GUI thread. Results are 1 and 0.
#pragma once

#include <map>

#include "app/context/lists/svr_list.h"
#include "app/context/recorders/app_ctx.h"
#include "app/context/recorders/events.h"
#include "gui/engine/application/wndless.h"

namespace zn {

class MdDisp;
class PendingRecorder;

// The number under which SetData keeps a recorder's setting of how watermarks are shown.
constexpr uint32_t kDataWatermark = 2;

class CtxMgr : public Wndless {
 public:
    using CtxMap = std::map<ipkey, AppCtx*>;

    explicit CtxMgr(HWND owner = nullptr);
    ~CtxMgr() override;

    void SetOwnerWnd(HWND owner) { owner_ = owner; }
    void SetEvt(uint32_t kind, uint32_t message) { messages_[kind] = message; }  // a CtxEvent
    void SetMaxSvr(int most) { most_recorders_ = most; }  // pending ones too; -1 for no limit

    // ---- Connecting. These functions send no event themselves. They return 0 for an address that
    // does not resolve (unless there are retries), for the port 0 (except for a backup folder),
    // when SetMaxSvr allows no further recorder, and for the server type kServerModule, because the
    // suite delivers no module that could connect. A recorder that is in the map stays as it is; a
    // pending one takes the new login. A backup folder has its path as address, the port 0, and
    // backup_folder_login().
    int ConnectDvrSvr(const char16_t* address, uint32_t port, const char16_t* id,
                      const char16_t* password, const char16_t* name = nullptr, int retries = 0,
                      uint32_t server_type = kServerOurs, const char16_t* site_code = nullptr,
                      uint32_t net_type = kNetLan, const char16_t* telephone = nullptr);
    // If the recorder refuses this login, passes the guest to SetLoginUser, and logs in as the
    // guest.
    int ConnectLocalDvrSvr(const char16_t* id, const char16_t* password);
    // The stored recorder of that address and port, or with a null address all of them.
    int ConnectSvrListMgr(const char16_t* address, uint32_t port, int reload);

    // Removes a recorder from the map. If its connection is already lost, the manager tries to
    // connect to it again.
    int RemCtx(ipkey key);
    void RemAllCtx();  // also ends all tries

    // ---- The map
    const CtxMap& GetCtxMap() const { return contexts_; }
    int GetCtxCount() const { return static_cast<int>(contexts_.size()); }
    AppCtx* GetCtx(const ipkey& key) const;
    AppCtx* GetCtx(uint32_t process_id) const;
    AppCtx* GetLocalCtx() const;
    int IsLocalVer() const { return GetLocalCtx() != nullptr; }
    ZnSession* GetSession(const ipkey& key) const;
    ipkey GetCurKey() const { return current_; }
    AppCtx* GetCurCtx() const { return GetCtx(current_); }
    ipkey SetCurKey(ipkey key);  // returns the previous key
    int SetCtxPort(ipkey key, uint32_t port);
    int SetSvrInfoRsp(const ipkey& key, const PKB_SVR_INFO_RSP& info);
    // The console's own numbers for a recorder in the map; 0 for one that was never set.
    void SetData(const ipkey& key, uint32_t number, Param value);
    Param GetData(const ipkey& key, uint32_t number) const;

    // ---- The user who is logged in on this PC. The buffers have kLoginTextSize characters, and
    // stay as they are when nobody is logged in.
    static int GetLoginUser(char16_t* id, char16_t* password);
    static int SetLoginUser(const char16_t* id, const char16_t* password);

    // ---- Stored recorders. A null file name means the file of the last load, at first
    // "svrdata.xml".
    SvrList& GetSvrData() { return stored_; }
    int LoadSvrData(const char16_t* file = nullptr);
    int SaveSvrData(const char16_t* file = nullptr);

    // ---- Media processes, by their MdProcType. All functions but ConnectMds return 0 when there
    // is no such process. After ConnectMds, kCtxMediaConnected comes later and never inside the
    // call, even when the process was connected already.
    int ConnectMds(AppCtx* context, uint32_t kind);
    int DisconnectMds(AppCtx* context, uint32_t kind);
    // Does not stop the process first. If all bits of `cameras` are set, starts those that the
    // recorder has.
    int StartMds(AppCtx* context, uint32_t kind, uint64_t cameras, utime from, utime to,
                 int forward);
    int StepMds(AppCtx* context, uint32_t kind, uint64_t cameras, utime from, utime to, int forward,
                int key_frame, int = 0);
    int GotoMds(AppCtx* context, uint32_t kind, uint64_t cameras, utime from, utime to);
    int StopMds(AppCtx* context, uint32_t kind, uint64_t cameras);

    // The same for a key and for the current recorder.
#define ZN_MEDIA_CALL(Verb)                                   \
    template <class... Arguments>                             \
    int Verb##Mds(const ipkey& key, Arguments... arguments) { \
        return Verb##Mds(GetCtx(key), arguments...);          \
    }                                                         \
    template <class... Arguments>                             \
    int Verb##CurMds(Arguments... arguments) {                \
        return Verb##Mds(GetCurCtx(), arguments...);          \
    }
    ZN_MEDIA_CALL(Connect)
    ZN_MEDIA_CALL(Disconnect)
    ZN_MEDIA_CALL(Start)
    ZN_MEDIA_CALL(Step)
    ZN_MEDIA_CALL(Goto)
    ZN_MEDIA_CALL(Stop)
#undef ZN_MEDIA_CALL

    void StopAllMds();
    void StopAllMds(uint32_t kind);
    void StopAllMds(ipkey key);
    MdProc* GetMdProc(const ipkey& key, uint32_t kind) const;
    void SetAllMdDisp(MdDisp* display);  // of the watch and playback processes that are there

    int OnTimer(TimerEvent*) override;
    const MessageMap* GetMessageMap() const override;
    void PostNcDestroy() override { delete this; }

 private:
    int add_pending(const ipkey& key, SvrData recorder, int retries, bool of_this_pc);
    ipkey free_folder_key() const;
    void poll_soon();
    void poll();
    bool poll_one_pending();
    void poll_context(const ipkey& key);
    void admit(std::unique_ptr<AppCtx> context);
    int remove(ipkey key, bool lost);
    std::vector<ipkey> keys() const;
    void stop_all(const std::vector<ipkey>& keys, uint32_t first_kind, uint32_t last_kind);
    // Sends an event, whose handler may change anything. False when it has even deleted the
    // manager.
    bool send(CtxEvent kind, ipkey key, const void* record);

    HWND owner_;
    std::map<uint32_t, uint32_t> messages_;
    int most_recorders_ = -1;
    uint32_t poll_period_ = 0;
    CtxMap contexts_;  // owned
    std::vector<std::unique_ptr<PendingRecorder>> pending_;
    std::vector<const AppCtx*> leaving_;  // whose kCtxRemoved is running
    ipkey current_;
    ipkey local_key_;  // kept here, because a recorder that has died no longer publishes its port
    std::map<ipkey, std::map<uint32_t, Param>> data_;
    SvrList stored_;
    std::u16string stored_file_ = u"svrdata.xml";
};

using CtxMgrWch = CtxMgr;

// Makes `manager` the program's only one, and takes ownership: it was made with new. If there is
// one already, deletes the new one and returns 0.
int CreateCtxMgr(CtxMgr* manager);
CtxMgr* GetCtxMgr();  // null while there is none
// Sends kCtxRemoved for each recorder. The handler of an event may call this, too.
void DestroyCtxMgr();

}  // namespace zn
