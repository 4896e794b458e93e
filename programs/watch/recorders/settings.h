// The records of a recorder's settings that the console heeds. What it keeps of them is the current
// recorder's.
#pragma once

#include "app/context/recorders/app_ctx.h"
#include "common/time/utime.h"
#include "config/records/devices.h"
#include "config/records/ptz.h"
#include "config/records/system.h"

namespace zn {

class WchFrame;

class Settings {
 public:
    explicit Settings(WchFrame& frame) : frame_(frame) {}

    // Asks for a record that has changed, if it is one of them.
    static void reload(const ipkey& recorder, uint32_t type);
    void take(AppCtx& recorder, const PKB_GET_CFG_RSP& record);

    const cfgSET_PTZINFO& ptz_of(int camera) const { return ptz_.items.get(camera); }
    bool has_live_sound(int camera) const;
    uint32_t most_remote() const { return most_remote_; }
    utime replay_span() const { return replay_seconds_ * kSecond; }
    utime backup_span() const { return backup_seconds_ * kSecond; }

 private:
    void take_cameras(AppCtx& recorder, const PKB_GET_CFG_RSP& record);
    void take_system(AppCtx& recorder, const cfgSET_SYSTEM& system);
    void take_tills(const AppCtx& recorder, const cfgSET_POS_SETTING_LIST& tills);
    void take_formats(const cfgSET_DTFORMAT& formats);

    WchFrame& frame_;
    cfgSET_PTZ_CAM ptz_;
    cfgSET_MIC microphones_;
    uint64_t till_cameras_ = 0;  // that show a till's text
    uint32_t most_remote_ = 0, replay_seconds_ = 300, backup_seconds_ = 300;
};

}  // namespace zn
