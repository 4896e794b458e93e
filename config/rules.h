// What settings mean, where recorder and consoles must agree: days, times, receivers and tours.
//
// Lists may be shorter than a recorder expects; all functions keep to what is there.
#pragma once

#include <string>
#include <vector>

#include "config/records/events.h"
#include "config/records/network.h"
#include "config/records/ptz.h"
#include "config/records/schedules.h"
#include "config/records/system.h"

namespace zn {

bool is_holiday(const cfgSET_HOLIDAY& holidays, int year, int month, int day);

// The item of a schedule that holds on this day: 0 Monday to Friday, 1 Saturday, 2 Sunday and
// holidays.
int schedule_day(const SYSTEMTIME& local, bool holiday);
// The index of a motion zone among those of its camera.
constexpr int zone_index(int schedule_day, int area) { return schedule_day * kMotionAreas + area; }
// The index of the value that holds at this time, in a table with one value for each ten minutes of
// a day.
int schedule_cell(const SYSTEMTIME& local);

// When the clock is to be set next, after it was set at `last`. The schedule says after how many
// hours, or after how many days and at what time of day.
utime next_time_sync(const cfgSET_TIMESYNCSCHD& schedule, utime last);

// How long to record before or after an event: as set, but 2 seconds at least unless it is 0.
uint32_t event_seconds(uint32_t seconds);
// Whether the time of day `now` lies between `start` and `end`; all in ms. The range may go past
// midnight, as from 22:00 to 6:00. Equal times stand for the whole day.
bool holds_time(int64_t start, int64_t end, int64_t now);
// The detection zone that the motion schedule puts in force at `now`; null when the camera has no
// such zone.
const cfgSET_MD_ZONE_ITEM* scheduled_zone(const cfgSET_MD_ITEM& camera, int schedule_day,
                                          int64_t now);

// The names in a list of receivers: "[Staff], Ben" has two.
std::vector<std::u16string> split_receivers(const std::u16string& list);
// Whether `text` is one mail address. Two addresses with only a blank between them are not one,
// because a server refuses them.
bool is_mail_address(std::u16string_view text);

// The addresses that a list such as "[Staff], ann@home.net, Ben" stands for. An entry is a group,
// an address, or a name in the address book. A group gives one text with all its members. `nobody`,
// if given, receives the entries that stand for no address.
std::vector<std::u16string> mail_receivers(const std::u16string& list,
                                           const cfgSET_EMAIL_GROUPLIST& groups,
                                           const cfgSET_EMAIL_USERLIST& users,
                                           std::vector<std::u16string>* nobody = nullptr);

struct TourStep {
    enum Kind : uint8_t { kPreset = 1, kWait = 2 };
    uint8_t kind;
    uint32_t value;  // number of the preset, or ms
    bool operator==(const TourStep&) const = default;
};
std::vector<TourStep> tour_steps(const cfgSET_PRESET_TOUR_ITEM& tour);

}  // namespace zn
