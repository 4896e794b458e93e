// The settings of recorders that the watch console follows. The class Settings keeps only those of
// the current recorder.
#pragma once

#include <span>

#include "app/console/answers.h"
#include "common/time/utime.h"
#include "config/records/devices.h"
#include "config/records/network.h"
#include "config/records/system.h"

namespace zn {

class WchFrame;

bool is_current(const AppCtx& recorder);
void clear_till_text(WchFrame& frame, const AppCtx& recorder, uint64_t cameras = ~uint64_t{0});

class Settings {
 public:
    static std::span<const SettingsRow> table();

    bool has_live_sound(int camera) const;
    uint32_t most_remote() const { return most_remote_; }
    utime replay_span() const { return replay_seconds_ * kSecond; }
    utime backup_span() const { return backup_seconds_ * kSecond; }

 private:
    static void take_network(WchFrame& frame, AppCtx& recorder, const cfgSET_NETINFO& network);
    static void take_system(WchFrame& frame, AppCtx& recorder, const cfgSET_SYSTEM& system);
    static void take_microphones(WchFrame& frame, AppCtx& recorder, const cfgSET_MIC& microphones);
    static void take_tills(WchFrame& frame, AppCtx& recorder, const cfgSET_POS_SETTING_LIST& tills);

    cfgSET_MIC microphones_;
    uint64_t till_cameras_ = 0;  // a bit for each camera that shows a till's text
    uint32_t most_remote_ = 0, replay_seconds_ = 300, backup_seconds_ = 300;
};

}  // namespace zn
