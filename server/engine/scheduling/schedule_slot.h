// What the schedules say for one moment: each camera's picture profile, what it may record, and the
// zone in which it looks for motion.
#pragma once

#include "common/types.h"
#include "config/records/cameras.h"
#include "config/records/events.h"
#include "config/records/schedules.h"
#include "media/image/motion/watchers.h"

namespace zn {

struct ScheduleSlot {
    ScheduleSlot(const SYSTEMTIME& local, bool holiday);

    int day;   // see schedule_day()
    int cell;  // which ten minutes of that day, from 0
    int64_t ms_of_day;
};

struct PictureProfile {
    uint16_t resolution = 0;
    int quality = 0;
    int rate = 0, emergency_rate = 0;
};

PictureProfile profile_at(const ScheduleSlot& slot, const cfgSET_CAMSCHD& schedule,
                          const cfgSET_CAMABILITY& presets, int camera);
// RecordKind bits.
uint32_t allowed_at(const ScheduleSlot& slot, const cfgSET_RECSCHD& schedule, int camera);
// Whether any of the cameras (a bit each) was to record continuously at some moment of that time.
bool was_to_record(uint64_t cameras, utime from, utime to, const cfgSET_RECSCHD& schedule,
                   const cfgSET_HOLIDAY& holidays);
// Without a motion schedule the camera's first zone holds all day.
WatchZone motion_zone_at(const ScheduleSlot& slot, const cfgSET_MD_ITEM& camera, bool scheduled);
WatchZone object_zone(const cfgSET_OBJWCH_ITEM& camera);

// Lets pictures through at a rate, for boards that deliver more than they were asked for. After a
// pause it lets all through until it has caught up.
class RateLimit {
 public:
    void SetRate(int rate, int64_t now);
    bool IsRecordingTimeAvailable(int64_t now);

 private:
    int64_t interval_ = 0, due_ = 0;
};

}  // namespace zn
