// A backup while a console prepares it: what is to be copied, and which recorders have which drives
// to write it to. In the end it is handed to a backup console.
#pragma once

#include <map>
#include <string>

#include "media/base/models.h"
#include "services/packets/store_bodies.h"

namespace zn {

// What to copy, from which recorder, and where to. Callers leave the recorder's name, address, port
// and login empty: UpdateBakupList fills them in.
using tagInstBakupItem = PKB_REMOTE_BACKUP_REQ;

class Bak {
 public:
    struct ServerItem {
        ipkey key;
        std::u16string name;
    };

    // ---- What is copied
    void SetCurKey(const ipkey& key) { key_ = key; }
    ipkey GetCurKey() const { return key_; }
    void SetBakupCambit(uint64_t cameras) { cameras_ = cameras; }
    uint64_t GetBakupCambit() const { return cameras_; }
    // The camera that is selected on the screen, or -1. A backup format that takes only one camera
    // gets this one if it is to be copied at all.
    void SetSelCam(int camera) { selected_ = camera; }
    int GetSelCam() const { return selected_; }
    void SetCovertCambit(uint64_t cameras) { covert_ = cameras; }
    uint64_t GetCovertCambit() const { return covert_; }
    void SetBakupTimeRange(utime from, utime to) { from_ = from, to_ = to; }
    void GetBakupTimeRange(utime& from, utime& to) const { from = from_, to = to_; }
    void SetBakupCurTime(utime time) { time_ = time; }
    utime GetBakupCurTime() const { return time_; }

    // ---- How much that is, as the recorder has answered
    void SetBakupSize(uint64_t bytes) { size_.bytes = bytes; }
    uint64_t GetBakupSize() const { return size_.bytes; }
    void SetFrameCnt(uint32_t pictures) { size_.pictures = pictures; }
    void SetVideoFmt(uint32_t width, uint32_t height) {
        size_.width = width, size_.height = height;
    }

    // ---- Where it could go
    void SetServerItem(int index, const ipkey& key, const char16_t* name);
    const std::map<int, ServerItem>& GetServerItems() const { return servers_; }
    void SetDeviceInfo(const ipkey& key, const PKB_DEV_INFO_RSP& devices) {
        devices_[key] = devices;
    }
    const PKB_DEV_INFO_RSP* GetDeviceInfo(const ipkey& key) const;  // null until it has answered
    int IsDeviceExist(const ipkey& key) const { return GetDeviceInfo(key) != nullptr; }
    // Whether all recorders that can answer have done so: those that CtxMgr still holds, with a
    // session of the type kSessionRecorder.
    int IsRspDevice() const;
    // For a console that has waited long enough: forgets the recorders that have not answered.
    void DropSilentServers();
    void Release();  // forgets all recorders and their drives

    // Adds the address and login of the current key's recorder to the job. With `remote` 1, sends
    // the job to the recorder `target`, and a backup console on that recorder's PC makes the copy.
    // With `remote` 0, puts the job into this PC's list of backups, and a backup console on this PC
    // makes the copy. Returns 1 when the job has been sent, or is in the list.
    int UpdateBakupList(int remote, tagInstBakupItem job, const ipkey& target = {}) const;

 private:
    ipkey key_;
    uint64_t cameras_ = 0, covert_ = 0;
    utime from_ = 0, to_ = 0, time_ = 0;
    PKB_BACKUP_SIZE_RSP size_;
    std::map<int, ServerItem> servers_;
    std::map<ipkey, PKB_DEV_INFO_RSP> devices_;
    int selected_ = -1;
};

}  // namespace zn
