#include "server/engine/scheduling/schedule_slot.h"

#include "common/time/utime.h"
#include "config/rules.h"
#include "server/engine/context/states/stream_control.h"
#include "server/engine/scheduling/event_types.h"

namespace zn {

namespace {

constexpr std::pair<RecordMode, RecordKind> kModes[] = {
    {kRecordAlways, kRecContinuous}, {kRecordMotion, kRecMotion},
    {kRecordAlarm, kRecAlarm},       {kRecordPos, kRecPos},
    {kRecordPreAlarm, kRecPrealarm}, {kRecordObjectWatch, kRecObjectWatch}};

template <class Zone>
WatchZone zone_of(const Zone& item) {
    WatchZone zone{item.uBlockCnt, item.uLevel};
    std::ranges::copy(item.uMdSet, zone.rows.begin());
    return zone;
}

}  // namespace

ScheduleSlot::ScheduleSlot(const SYSTEMTIME& local, bool holiday)
    : day(schedule_day(local, holiday)),
      cell(schedule_cell(local)),
      ms_of_day(local.wHour * kHour + local.wMinute * kMinute + local.wSecond * kSecond +
                local.wMilliseconds) {}

PictureProfile profile_at(const ScheduleSlot& slot, const cfgSET_CAMSCHD& schedule,
                          const cfgSET_CAMABILITY& presets, int camera) {
    int preset = schedule.items.get(slot.day).uIdx[slot.cell];
    if (preset >= presets.items.size()) preset = 0;  // a deleted preset must not end the recording
    const cfgSET_FRAME_INFO& frame = presets.items.get(preset).frames.get(camera);

    // No console offers a rate of 0, at which the camera would record nothing; they show it as 1.
    return {.resolution = frame.vrfResFmt,
            .quality = std::max(quality_of_code(frame.vqtRecQlt), 1),
            .rate = std::max<int>(frame.uFrameRate, 1),
            .emergency_rate = std::max<int>(frame.uFrameRateX, 1)};
}

uint32_t allowed_at(const ScheduleSlot& slot, const cfgSET_RECSCHD& schedule, int camera) {
    const uint8_t modes = schedule.items.get(slot.day).tables.get(camera).uIdx[slot.cell];
    uint32_t types = 0;
    for (const auto& [mode, type] : kModes) types |= modes & mode ? type : kRecNone;
    // Consoles set either continuous recording or the pre-alarm buffer. With both, the pictures
    // would go no further than the buffer.
    return types & kRecContinuous ? types & ~kRecPrealarm : types;
}

bool was_to_record(uint64_t cameras, utime from, utime to, const cfgSET_RECSCHD& schedule,
                   const cfgSET_HOLIDAY& holidays) {
    constexpr utime kCell = 10 * kMinute;
    to = std::min(to, from + 7 * kDay);  // each later week is the same, except for holidays
    for (utime time = from / kCell * kCell; time < to; time += kCell) {
        const SYSTEMTIME local = utime_to_localstm(time);
        const ScheduleSlot slot(local, is_holiday(holidays, local.wYear, local.wMonth, local.wDay));
        for (int camera = 0; camera < kScheduledCameras; ++camera) {
            if (cameras >> camera & 1 && allowed_at(slot, schedule, camera) & kRecContinuous)
                return true;
        }
    }
    return false;
}

WatchZone motion_zone_at(const ScheduleSlot& slot, const cfgSET_MD_ITEM& camera, bool scheduled) {
    const auto* zone = scheduled ? scheduled_zone(camera, slot.day, slot.ms_of_day) : nullptr;
    return zone_of(zone ? *zone : camera.zones.get(0));
}

WatchZone object_zone(const cfgSET_OBJWCH_ITEM& camera) { return zone_of(camera.zones.get(0)); }

void RateLimit::SetRate(int rate, int64_t now) {
    interval_ = rate > 0 ? kSecond / rate : 0;
    due_ = now;
}

bool RateLimit::IsRecordingTimeAvailable(int64_t now) {
    if (interval_ == 0 || now <= due_) return false;
    due_ += interval_;
    return true;
}

}  // namespace zn
