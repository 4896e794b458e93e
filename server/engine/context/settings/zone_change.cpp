#include "server/engine/context/settings/zone_change.h"

#include <cstring>

#include "common/registry/registry.h"
#include "common/time/utime.h"

namespace zn {

constexpr char16_t kNoteKey[] = u"SOFTWARE\\Zorvane", kNoteName[] = u"Zone of schedules";

utime ZoneChange::moved(utime time) const {
    SYSTEMTIME shown;
    int daylight = 0;
    utimetostm(&time, &from, &shown, daylight);
    utime reading = time - (from.Bias + (daylight ? from.DaylightBias : 0)) * kMinute;
    // A time of day without a date is stored with the first day that utime counts. East of
    // Greenwich, this can be the day before in UTC. The time is moved to the second day, which can
    // be converted in every zone.
    while (reading < kDay) reading += kDay;
    utimetostm(&reading, &shown);
    stmtoutime(&shown, &to, &time, 1);
    return time;
}

void ZoneChange::move(cfgSET_BACKSCHD& backups) const {
    for (cfgSET_BACKSCHD_ITEM& entry : backups.items) {
        for (utime* const time : {&entry.utStartTime, &entry.utRangeStart, &entry.utRangeEnd})
            *time = moved(*time);
    }
}

void ZoneChange::move(cfgSET_HOLIDAY& holidays) const {
    for (cfgSET_HOLIDAY_ITEM& holiday : holidays.items) {
        for (uint64_t* const time : {&holiday.utDate, &holiday.utStart, &holiday.utEnd})
            if (*time) *time = moved(static_cast<utime>(*time));  // 0 is not in use
    }
}

std::optional<ZoneChange> take_zone_change() {
    ZoneChange change{};
    gettimezoneinformation(&change.to);
    uint32_t size = sizeof change.from;
    const bool noted =
        get_reg_binary(HKEY_LOCAL_MACHINE, kNoteKey, kNoteName, &change.from, &size) &&
        size == sizeof change.from;
    if (noted && memcmp(&change.from, &change.to, size) == 0) return std::nullopt;
    const bool taken =
        set_reg_binary(HKEY_LOCAL_MACHINE, kNoteKey, kNoteName, &change.to, sizeof change.to);
    return noted && taken ? std::optional(change) : std::nullopt;
}

}  // namespace zn
