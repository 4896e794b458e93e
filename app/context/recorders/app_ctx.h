// What a console knows and holds of one recorder: where it is, who is logged in, its cameras and
// alarm contacts, the session and the media processes. CtxMgr makes and deletes these.
//
// For the GUI thread. An index out of range reads 0 or null, and writes nothing.
#pragma once

#include <array>
#include <memory>

#include "client/session/session.h"
#include "media/core/model/md_proc.h"

namespace zn {

class MdProcPlb;
class MdProcQry;
class MdProcWch;
class MediaLine;

// The address in the key of an opened backup folder.
constexpr uint32_t kBackupFolderAddress = 0x01020304;

// How a recorder is reached, and as whom.
struct SvrData {
    std::u16string name, address;
    uint32_t port = 0;
    std::u16string id, password;
    uint32_t type = kServerOurs;
    std::u16string site_code;
    uint32_t net_type = kNetLan;
    std::u16string telephone;

    bool operator==(const SvrData&) const = default;
};

class AppCtx {
 public:
    static constexpr int kMostChannels = 64;

    AppCtx(const ipkey& key, SvrData recorder);
    ~AppCtx();

    // ---- Where it is
    ipkey GetKey() const { return key_; }
    uint32_t GetIpv4() const { return key_.address(); }
    uint32_t GetPort() const { return key_.port(); }
    const char16_t* GetAddr() const { return recorder_.address.c_str(); }
    // Also changes the media port, if that was the same port or 0. Only for CtxMgr::SetCtxPort,
    // which also moves the recorder to its new key in the manager's map.
    void SetPort(uint32_t port);
    uint32_t GetMdsPort() const { return media_port_; }
    void SetMdsPort(uint32_t port) { media_port_ = port; }
    int IsLocalSvr() const;  // at 127.0.0.1
    int IsBackupFolder() const { return GetIpv4() == kBackupFolderAddress; }
    const SvrData& GetSvrData() const { return recorder_; }

    // ---- Who is logged in. Id and password are only stored; the rights are the session's.
    const char16_t* GetId() const { return recorder_.id.c_str(); }
    const char16_t* GetPwd() const { return recorder_.password.c_str(); }
    void SetId(const char16_t* id);
    void SetPwd(const char16_t* password);
    int GetUserPms(Bitmask256& rights) const;
    int IsUserPms(int right) const;
    void SetUserPms(const Bitmask256& rights);

    // ---- What it is. Until SetSvrInfoRsp, only the type and the name given at connect are known.
    void SetSvrInfoRsp(const PKB_SVR_INFO_RSP& info);
    const char16_t* GetSvrName() const;  // the one given at connect, otherwise the recorder's
    const char16_t* GetSysName() const { return info_.name.c_str(); }
    void SetSysName(const char16_t* name);
    uint16_t GetSvrModel() const { return info_.model; }
    uint32_t GetSvrType() const { return recorder_.type; }
    void GetSvrVer(ZNVER& version) const { version = info_.version; }
    int GetPkVer(tagZNPKVER& version) const;                        // 0 while unknown
    uint16_t GetVideoFormat() const { return info_.video_format; }  // VideoFormat
    int GetAudCount() const { return static_cast<int>(info_.audio.size()); }

    // ---- Cameras
    int GetCamCount() const { return static_cast<int>(info_.cameras.size()); }
    const char16_t* GetCamName(int camera) const;
    void SetCamName(int camera, const char16_t* name);
    uint32_t GetCamType(int camera) const;
    void SetCamType(int camera, uint32_t type);
    uint32_t GetRecType(int camera) const;
    void SetRecType(int camera, uint32_t type);
    // The state as this user has it in this console: kCameraCovert is set when he may not see the
    // camera. For recordings (`live` 0) no other bit is set.
    uint32_t GetCamState(int camera, int live = 1) const;
    void SetCamState(int camera, uint32_t state);  // as the recorder tells it
    int IsCovertCam(int camera) const { return (GetCamState(camera) & kCameraCovert) != 0; }
    void SetCovertCam(int camera, int covert);
    int IsInstRecCam(int camera) const {
        return (GetCamState(camera) & kCameraInstantRecording) != 0;
    }
    void SetInstRecCam(int camera, int on);

    // ---- Alarm contacts. The state 1 is active.
    int GetArmInCount() const { return static_cast<int>(info_.alarm_inputs.size()); }
    const char16_t* GetArmInName(int input) const;
    void SetArmInName(int input, const char16_t* name);
    uint32_t GetArmInState(int input) const;
    void SetArmInState(int input, uint32_t state);
    void SetArmInSts(const PKB_ARMIN_STS_RSP& all);
    int GetArmOutCount() const { return static_cast<int>(info_.alarm_outputs.size()); }
    const char16_t* GetArmOutName(int output) const;
    void SetArmOutName(int output, const char16_t* name);
    void SetArmOutState(int output, uint32_t state);
    void SetArmOutSts(const PKB_ARMOUT_STS_RSP& all);

    // ---- The session and the media processes. `kind` is an MdProcType. A process is null until it
    // is connected.
    ZnSession* GetSession() const { return session_.get(); }  // never null
    MdProc* GetMdProc(uint32_t kind) const;
    MdProcWch* GetWchMdProc() const;
    MdProcPlb* GetPlbMdProc() const;
    MdProcQry* GetQryMdProc() const;
    uint32_t GetProcId(uint32_t kind) const;          // 0 without one
    uint32_t GetProcType(uint32_t process_id) const;  // its kind; 0 for another recorder's

    // ---- Room for a console's own notes on this recorder's instant playback. No console uses it.
    uint64_t plbCamMask = 0, plbPendingMask = 0;
    int32_t plbPos = -1, plbDir = 0, plbMode = 0;
    utime plbFrom = 0, plbTo = 0;
    int32_t liveRestartOk = 1;

 private:
    friend class CtxMgr;

    MediaLine* line(uint32_t kind) const;  // null when there is no such kind

    ipkey key_;
    uint32_t media_port_;
    SvrData recorder_;
    PKB_SVR_INFO_RSP info_;
    bool info_known_ = false;
    bool of_this_pc_ = false;  // connected by ConnectLocalDvrSvr, with the PC's login
    std::unique_ptr<ZnSession> session_;
    std::array<std::unique_ptr<MediaLine>, kProcBackup> lines_;  // they end before the session
    std::optional<int64_t> dead_since_;
};

// Another name of AppCtx, which only programs outside the suite use.
using AppCtxWch = AppCtx;

}  // namespace zn
