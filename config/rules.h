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

// The item of a schedule that counts: 0 Monday to Friday, 1 Saturday, 2 Sunday and holidays.
int schedule_day(const SYSTEMTIME& local, bool holiday);
// The value of a table of 144 that counts.
int schedule_cell(const SYSTEMTIME& local);

// When the clock is to be set after that. In days, it is the time of day that counts.
utime next_time_sync(const cfgSET_TIMESYNCSCHD& schedule, utime last);

// Recording before and after an event lasts 2 seconds at least, if at all.
uint32_t event_seconds(uint32_t seconds);
// Whether a zone's range holds a time of day, all in ms. It may go past midnight; equal times hold
// the whole day.
bool holds_time(int64_t start, int64_t end, int64_t now);
// The zone in force under the motion schedule; null when the list has none for it.
const cfgSET_MD_ZONE_ITEM* scheduled_zone(const cfgSET_MD_ITEM& camera, int schedule_day,
                                          int64_t now);

// The names in a list of receivers: "[Staff], Ben" has two.
std::vector<std::u16string> split_receivers(const std::u16string& list);

// Who gets a mail by a list such as "[Staff], ann@home.net, Ben": a group, an address, a name of
// the address book. A group is one text with all its members. `nobody`, if given, gets the entries
// that are none of these.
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
