#include "config/rules.h"

#include "common/time/utime.h"
#include "platform/text/format.h"
#include "platform/text/trim.h"

namespace zn {
namespace {

using platform::trimmed;

// Counts days of the calendar, so that a change of daylight time between two dates makes no
// difference.
int64_t day_number(const SYSTEMTIME& date) {
    const SYSTEMTIME midnight = {date.wYear, date.wMonth, 0, date.wDay, 0, 0, 0, 0};
    utime time = 0;
    stmtoutime(&midnight, nullptr, &time, 0);
    return time / kDay;
}

// How often a holiday has been repeated by `date`; -1 when it does not fall on that day.
int64_t repetition(const cfgSET_HOLIDAY_ITEM& item, const SYSTEMTIME& first,
                   const SYSTEMTIME& date) {
    const int64_t days = day_number(date) - day_number(first);
    const int months = (date.wYear - first.wYear) * 12 + date.wMonth - first.wMonth;
    const bool same_day = date.wDay == first.wDay;
    int64_t units = -1;
    switch (item.uRotateType) {
        case kOnceOnly:
            return days == 0 ? 0 : -1;
        case kEveryDays:
            units = days;
            break;
        case kEveryWeeks:
            units = days % 7 == 0 ? days / 7 : -1;
            break;
        case kEveryMonths:
            units = same_day ? months : -1;
            break;
        case kEveryYears:
            units = same_day && months % 12 == 0 ? months / 12 : -1;
            break;
    }
    const int interval = std::max<int>(item.uRotateInterval, 1);
    return days >= 0 && units >= 0 && units % interval == 0 ? units / interval : -1;
}

bool falls_on(const cfgSET_HOLIDAY_ITEM& item, int year, int month, int day) {
    const SYSTEMTIME first = utime_to_localstm(static_cast<utime>(item.utStart));
    SYSTEMTIME date = first;
    date.wYear = year;
    date.wMonth = month;
    date.wDay = day;
    const int64_t index = repetition(item, first, date);
    if (index < 0) return false;
    if (item.uRotateType == kOnceOnly) return true;
    if (item.uRangeType == kEndsAfterCount) return index <= item.uCount;
    if (item.uRangeType != kEndsOnDate) return true;
    utime time = 0;
    localstm_to_utime(date, time, 1);
    return time <= static_cast<utime>(item.utEnd);
}

}  // namespace

bool is_holiday(const cfgSET_HOLIDAY& holidays, int year, int month, int day) {
    return std::ranges::any_of(holidays.items,
                               [&](const auto& item) { return falls_on(item, year, month, day); });
}

int schedule_day(const SYSTEMTIME& local, bool holiday) {
    return holiday || local.wDayOfWeek == 0 ? 2 : local.wDayOfWeek == 6 ? 1 : 0;
}

int schedule_cell(const SYSTEMTIME& local) { return local.wHour * 6 + local.wMinute / 10; }

utime next_time_sync(const cfgSET_TIMESYNCSCHD& schedule, utime last) {
    if (schedule.uMode != kSyncDaily) return last + std::max<int>(schedule.uCycleHour, 1) * kHour;
    utime local = 0, next = 0;
    utime_to_localutime(last, local);
    const utime today = local / kDay * kDay + schedule.uHour * kHour + schedule.uMin * kMinute +
                        schedule.uSec * kSecond;
    const int days = std::max<int>(schedule.uDay, 1) - (today > local);
    localutime_to_utime(today + days * kDay, next);
    return next;
}

uint32_t event_seconds(uint32_t seconds) { return seconds == 1 ? 2 : seconds; }

bool holds_time(int64_t start, int64_t end, int64_t now) {
    if (end == 0) end = kDay;
    return start < end ? start <= now && now <= end : now >= start || now <= end;
}

const cfgSET_MD_ZONE_ITEM* scheduled_zone(const cfgSET_MD_ITEM& camera, int schedule_day,
                                          int64_t now) {
    const int first = zone_index(schedule_day, 0);
    const int last = zone_index(schedule_day, kMotionAreas - 1);
    for (int i = first; i < std::min(last, camera.zones.size()); ++i) {
        const cfgSET_MD_ZONE_ITEM& zone = camera.zones[i];
        if (zone.nSchdType >= 0 && holds_time(zone.utStartTime, zone.utEndTime, now)) return &zone;
    }
    return last < camera.zones.size() ? &camera.zones[last] : nullptr;
}

// ---- Mail

template <class Item>
static const Item* find_name(const SetupList<Item>& items, std::u16string_view name) {
    const Item* found = std::ranges::find(
        items, name, [](const Item& item) { return trimmed(item.szName.c_str(), u" "); });
    return found == items.end() ? nullptr : found;
}

bool is_mail_address(std::u16string_view text) {
    return text.find('@') != text.npos && text.find_first_of(u" \t<>") == text.npos;
}

// Whether the entry is an address, or a name with one, such as "Ann <ann@home.net>".
static bool ends_with_address(std::u16string_view entry) {
    const size_t name = entry.ends_with('>') ? entry.find('<') : entry.npos;
    if (name == entry.npos) return is_mail_address(entry);
    return is_mail_address(trimmed(entry.substr(name + 1, entry.size() - name - 2), u" "));
}

// Adds all addresses of a person, who may have several.
static void add_person(std::u16string& found, const cfgSET_EMAIL_USER& user) {
    for (const std::u16string& address : split_receivers(user.szAddr.c_str())) {
        found += (found.empty() ? u"" : u";") +
                 platform::format(u"%s<%s>", user.szName.c_str(), address);
    }
}

// The receivers that one entry of a list stands for, in one text; empty when it names nobody.
static std::u16string receivers_of(std::u16string_view entry, const cfgSET_EMAIL_GROUPLIST& groups,
                                   const cfgSET_EMAIL_USERLIST& users) {
    std::u16string found;
    if (entry.starts_with('[')) {
        const auto* group = find_name(groups.items, entry.substr(1, entry.find(']') - 1));
        if (!group) return found;
        for (const cfgSET_EMAIL_USER& user : group->members) add_person(found, user);
    } else if (entry.find('@') != entry.npos) {
        if (ends_with_address(entry)) found = entry;
    } else if (const auto* user = find_name(users.items, entry)) {
        add_person(found, *user);
    }
    return found;
}

std::vector<std::u16string> split_receivers(const std::u16string& list) {
    std::vector<std::u16string> names;
    for (size_t start = 0; start <= list.size();) {
        const std::u16string part = list.substr(start, list.find_first_of(u",;", start) - start);
        start += part.size() + 1;
        const std::u16string_view name = trimmed(part, u" ");
        if (!name.empty()) names.emplace_back(name);
    }
    return names;
}

std::vector<std::u16string> mail_receivers(const std::u16string& list,
                                           const cfgSET_EMAIL_GROUPLIST& groups,
                                           const cfgSET_EMAIL_USERLIST& users,
                                           std::vector<std::u16string>* nobody) {
    std::vector<std::u16string> receivers;
    if (trimmed(list, u" ") == u"0") return receivers;
    for (const std::u16string& entry : split_receivers(list)) {
        std::u16string found = receivers_of(entry, groups, users);
        if (!found.empty()) {
            receivers.push_back(std::move(found));
        } else if (nobody) {
            nobody->push_back(entry);
        }
    }
    return receivers;
}

// ---- Tours

std::vector<TourStep> tour_steps(const cfgSET_PRESET_TOUR_ITEM& tour) {
    std::vector<TourStep> steps;
    for (const uint32_t step : tour.uTourSeq) {
        const uint32_t value = step & 0xFFFFFF;
        if (!value) break;
        steps.push_back({static_cast<uint8_t>(step >> 24), value});
    }
    return steps;
}

}  // namespace zn
