#include "platform/time/time_zone.h"

#include <regex.h>
#include <sys/stat.h>

#include <chrono>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <iterator>
#include <mutex>

#include "platform/text/scan.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

using namespace std::chrono;

constexpr char kSystemZone[] = "/etc/localtime";
constexpr char kZoneFolder[] = "/usr/share/zoneinfo/";
constexpr int kDaySeconds = 24 * 3600;

// "[+-]h[:mm[:ss]]" in seconds; `otherwise` for an empty text.
int seconds_of(const std::string& text, int otherwise) {
    int part[3] = {};
    const int sign = text.starts_with('-') ? -1 : 1;
    const size_t digits = text.find_first_not_of("+-");
    if (digits == text.npos) return otherwise;
    scan(text.c_str() + digits, "%4d:%4d:%4d", &part[0], &part[1], &part[2]);
    return sign * (part[0] * 3600 + part[1] * 60 + part[2]);
}

// Rules may name hours outside the day, which SYSTEMTIME cannot. Hour 24 becomes the day's last
// millisecond. Any other such hour is moved to the day on which it falls this year: hour 26 of the
// fourth Thursday becomes 2:00 on the fourth or fifth Friday.
SYSTEMTIME transition_date(int month, int week, int day_of_week, int seconds) {
    const auto date = [&](int hour, int minute, int second, int ms) {
        return SYSTEMTIME{0,
                          static_cast<uint16_t>(month),
                          static_cast<uint16_t>(day_of_week),
                          static_cast<uint16_t>(week),
                          static_cast<uint16_t>(hour),
                          static_cast<uint16_t>(minute),
                          static_cast<uint16_t>(second),
                          static_cast<uint16_t>(ms)};
    };
    if (seconds == kDaySeconds) return date(23, 59, 59, 999);
    if (seconds < 0 || seconds > kDaySeconds) {
        const year_month_day today = floor<days>(system_clock::now());
        const weekday named(day_of_week);
        const year_month in(today.year(), std::chrono::month(month));
        const sys_days first = week == 5 ? sys_days(in / named[last]) : sys_days(in / named[week]);
        const sys_days moved = floor<days>(first + std::chrono::seconds(seconds));
        const year_month_day day = moved;
        month = static_cast<unsigned>(day.month());
        week = (static_cast<unsigned>(day.day()) - 1) / 7 + 1;
        day_of_week = weekday(moved).c_encoding();
        seconds = (seconds % kDaySeconds + kDaySeconds) % kDaySeconds;
    }
    return date(seconds / 3600, seconds / 60 % 60, seconds % 60, 0);
}

struct Season {
    std::string name;
    int minutes;  // UTC minus local time
    SYSTEMTIME start;
};

void set_name(char16_t (&field)[32], const std::string& name) {
    const std::u16string wide = to_utf16(name);
    field[wide.copy(field, 31)] = 0;
}

// "CET-1CEST,M3.5.0,M10.5.0/3": Central European Time, one hour ahead of UTC, with summer time from
// the last (5) Sunday (0) of March at 2 to the last Sunday of October at 3.
class RuleText {
 public:
    explicit RuleText(const std::string& text) : text_(text) {
        static const regex_t rule = [] {
            regex_t made;
            regcomp(&made,
                    "^<?([A-Za-z0-9+-]+>|[A-Za-z]+)([-+:0-9]+)"
                    "(<?([A-Za-z0-9+-]+>|[A-Za-z]+)([-+:0-9]*)"
                    ",M([0-9]+)\\.([1-5])\\.([0-6])(/([-+:0-9]+))?"
                    ",M([0-9]+)\\.([1-5])\\.([0-6])(/([-+:0-9]+))?)?$",
                    REG_EXTENDED);
            return made;
        }();
        fits_ =
            text.size() < 100 && regexec(&rule, text.c_str(), std::size(found_), found_, 0) == 0;
    }

    bool fits() const { return fits_; }
    bool has_daylight() const { return !field(3).empty(); }
    Season standard() const { return {name(1), seconds_of(field(2), 0) / 60, start(11)}; }
    Season daylight() const {
        return {name(4), seconds_of(field(5), standard().minutes * 60 - 3600) / 60, start(6)};
    }

 private:
    std::string field(int i) const {
        const regmatch_t& at = found_[i];
        return at.rm_so < 0 ? "" : text_.substr(at.rm_so, at.rm_eo - at.rm_so);
    }
    std::string name(int i) const { return field(i).substr(0, field(i).find('>')); }
    SYSTEMTIME start(int i) const {
        const int month = atoi(field(i).c_str());
        if (month < 1 || month > 12) return {};
        return transition_date(month, atoi(field(i + 1).c_str()), atoi(field(i + 2).c_str()),
                               seconds_of(field(i + 4), 2 * 3600));
    }

    const std::string& text_;
    regmatch_t found_[16];
    bool fits_;
};

std::optional<TIME_ZONE_INFORMATION> read_rule(const std::string& text) {
    const RuleText rule(text);
    if (!rule.fits()) return {};
    TIME_ZONE_INFORMATION zone = {};
    Season standard = rule.standard();
    if (rule.has_daylight()) {
        Season daylight = rule.daylight();
        // Ireland's rule makes winter time the exception, and our record needs summer time as the
        // exception.
        if (daylight.minutes > standard.minutes) std::swap(standard, daylight);
        set_name(zone.DaylightName, daylight.name);
        zone.DaylightBias = daylight.minutes - standard.minutes;
        zone.DaylightDate = daylight.start;
        zone.StandardDate = standard.start;
    }
    set_name(zone.StandardName, standard.name);
    zone.Bias = standard.minutes;
    return zone;
}

// ---- Zone files: a table of the changes so far, and in the last line the rule from then on.

class ZoneFile {
 public:
    explicit ZoneFile(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        data_.resize(64 * 1024);  // the largest has a few thousand bytes
        file.read(data_.data(), data_.size());
        data_.resize(file.gcount());
    }

    std::optional<TIME_ZONE_INFORMATION> zone() const {
        if (!data_.starts_with("TZif") || !data_.ends_with('\n')) return {};
        const size_t line = data_.rfind('\n', data_.size() - 2) + 1;
        std::optional<TIME_ZONE_INFORMATION> zone =
            read_rule(data_.substr(line, data_.size() - 1 - line));
        // The rule of a zone whose summer time follows the moon doesn't mention summer time, but
        // the zone's table of changes reaches years ahead.
        if (zone && !zone->DaylightBias) zone->Bias = bias_now().value_or(zone->Bias);
        return zone;
    }

 private:
    struct Header {
        char magic[4], version, reserved[15];
        uint32_t utc_marks, standard_marks, leaps, changes, types, name_bytes;  // big-endian
    };
    static_assert(sizeof(Header) == 44);

    template <class T>
    std::optional<T> read(size_t at) const {
        if (at > data_.size() || data_.size() - at < sizeof(T)) return {};
        T value;
        memcpy(&value, &data_[at], sizeof value);
        return value;
    }
    static int64_t number(uint64_t big_endian) { return __builtin_bswap64(big_endian); }
    static uint32_t count(uint32_t big_endian) {
        return std::min(__builtin_bswap32(big_endian), 1u << 16);
    }

    std::optional<int32_t> bias_now() const {
        // Skips the file's first table, whose times have only 32 bits. Those of the second have 64.
        const auto old = read<Header>(0);
        if (!old) return {};
        const size_t second = sizeof(Header) + count(old->changes) * 5 + count(old->types) * 6 +
                              count(old->name_bytes) + count(old->leaps) * 8 +
                              count(old->standard_marks) + count(old->utc_marks);
        const auto header = read<Header>(second);
        if (!header) return {};
        const size_t times = second + sizeof(Header), changes = count(header->changes);
        const int64_t now = system_clock::to_time_t(system_clock::now());
        size_t past = 0;
        for (; past < changes; ++past) {
            const auto time = read<uint64_t>(times + past * 8);
            if (!time || number(*time) > now) break;
        }
        if (past == 0) return {};
        const auto type = read<uint8_t>(times + changes * 8 + past - 1);
        if (!type) return {};
        const auto seconds = read<uint32_t>(times + changes * 9 + *type * 6);
        if (!seconds) return {};
        return -static_cast<int32_t>(__builtin_bswap32(*seconds)) / 60;
    }

    std::string data_;
};

std::string file_of(const std::string& name) {
    return name.starts_with('/') ? name : kZoneFolder + name;
}

// What the zone was read from. The current hour is part of it, so that the zone is read again every
// hour: a change in the file's table may have come into force.
struct Source {
    std::string name;
    dev_t device = 0;
    ino_t file = 0;
    int64_t changed = 0;
    int64_t hour = 0;
    bool operator==(const Source&) const = default;
};

Source current_source() {
    Source source;
    const char* name = getenv("TZ");
    source.name = !name ? kSystemZone : *name == ':' ? name + 1 : name;
    struct stat info;
    if (stat(file_of(source.name).c_str(), &info) == 0) {
        source.device = info.st_dev;
        source.file = info.st_ino;
        source.changed = info.st_mtim.tv_sec * INT64_C(1'000'000'000) + info.st_mtim.tv_nsec;
    }
    source.hour = system_clock::to_time_t(system_clock::now()) / 3600;
    return source;
}

}  // namespace

std::optional<TIME_ZONE_INFORMATION> find_time_zone(const std::string& name) {
    if (const auto zone = ZoneFile(file_of(name)).zone()) return zone;
    return read_rule(name);
}

TIME_ZONE_INFORMATION time_zone() {
    static std::mutex mutex;  // guards what follows
    static Source last;
    static TIME_ZONE_INFORMATION zone;
    static time_t failed_at = 0;

    Source source = current_source();
    std::lock_guard lock(mutex);
    // A reading that failed is tried again in the next second. Meanwhile the last good one holds,
    // or UTC if TZ now names another zone.
    if (source != last || (failed_at && failed_at != time(nullptr))) {
        const auto found = find_time_zone(source.name);
        if (found || source.name != last.name)
            zone = found.value_or(TIME_ZONE_INFORMATION{});  // UTC
        failed_at = found ? 0 : time(nullptr);
        last = std::move(source);
    }
    return zone;
}

}  // namespace platform
