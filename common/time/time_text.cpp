// Times as texts, for consoles, file names and logs.
#include "common/time/time_format.h"
#include "common/time/utime.h"
#include "platform/time/time_zone.h"

namespace zn {
namespace {

constexpr char16_t kFull[] = u"%04d-%02d-%02d / %02d:%02d:%02d.%03d";
constexpr char16_t kStandard[] = u"%04d-%02d-%02d %02d:%02d:%02d";
constexpr char16_t kFileName[] = u"%04d.%02d.%02d %02d.%02d.%02d";

constexpr char16_t kUsualDate[] = u"YYYY/MM/DD", kUsualClock[] = u"HH:mm:ss";
constexpr char16_t kBetween[] = u" ~ ";

// Writes a time in a fixed form.
int write(ZnStringW& text, const SYSTEMTIME& t, const char16_t* form) {
    return text.format(form, t.wYear, t.wMonth, t.wDay, t.wHour, t.wMinute, t.wSecond,
                       t.wMilliseconds);
}

// Replaces only the first "YYYY", the first "MM" and so on; a second one stays as text. "HH" always
// stays as text when the pattern also has "hh". "ms" also replaces the character after it, because
// milliseconds take three digits.
void write_pattern(ZnStringW& text, const SYSTEMTIME& t, std::u16string_view pattern) {
    const bool dial = pattern.find(u"hh") != pattern.npos;
    struct Token {
        const char16_t* name;
        const char16_t* form;
        int value;
        size_t places;
    } tokens[] = {
        {u"YYYY", u"%04d", t.wYear, 4},
        {u"MM", u"%02d", t.wMonth, 2},
        {u"DD", u"%02d", t.wDay, 2},
        {u"tt", t.wHour < 12 ? u"AM" : u"PM", 0, 2},
        {u"hh", u"%02d", t.wHour > 12 ? t.wHour - 12 : t.wHour, 2},
        {dial ? u"" : u"HH", u"%02d", t.wHour, 2},
        {u"mm", u"%02d", t.wMinute, 2},
        {u"ss", u"%02d", t.wSecond, 2},
        {u"ms", u"%03d", t.wMilliseconds, 3},
    };
    ZnStringW made;
    while (!pattern.empty()) {
        size_t places = 0;
        for (Token& token : tokens) {
            if (!*token.name || !pattern.starts_with(token.name)) continue;
            made.append_format(token.form, token.value);
            places = std::min(token.places, pattern.size());
            token.name = u"";
            break;
        }
        if (!places) {
            made += pattern[0];
            places = 1;
        }
        pattern.remove_prefix(places);
    }
    text.swap(made);
}

int write_local(ZnStringW& text, const TIME_ZONE_INFORMATION* zone, utime time,
                const char16_t* pattern, const char16_t* form) {
    SYSTEMTIME local;
    utimetostm(&time, zone, &local);
    if (!pattern) return write(text, local, form);
    write_pattern(text, local, pattern);
    return 1;
}

// Joins two texts made by `one`, and returns how many characters follow the first.
template <class One>
int write_range(ZnStringW& text, utime from, utime to, One one) {
    ZnStringW end;
    one(text, from);
    one(end, to);
    const int first = text.length();
    text += kBetween;
    text += end;
    return text.length() - first;
}

}  // namespace

int utimetostmstr(ZnStringW* text, utime time, const char16_t* pattern, int) {
    if (!text) return 1;
    const TIME_ZONE_INFORMATION zone = platform::time_zone();
    return write_local(*text, &zone, time, pattern, kFull);
}

int utimetostmstr(ZnStringW* text, const TIME_ZONE_INFORMATION* zone, utime time,
                  const char16_t* pattern, int) {
    return text ? write_local(*text, zone, time, pattern, kFull) : 2;
}

int utimetostmstr(ZnStringW* text, utime from, utime to, const char16_t* pattern, int) {
    const TIME_ZONE_INFORMATION zone = platform::time_zone();
    return utimetostmstr(text, &zone, from, to, pattern);
}

int utimetostmstr(ZnStringW* text, const TIME_ZONE_INFORMATION* zone, utime from, utime to,
                  const char16_t* pattern, int) {
    if (!text) return 2;
    return write_range(*text, from, to, [&](ZnStringW& one, utime time) {
        write_local(one, zone, time, pattern, kFull);
    });
}

int std_utimetostmstr(ZnStringW* text, utime time, const char16_t* pattern, int) {
    if (!text) return -1;
    const TIME_ZONE_INFORMATION zone = platform::time_zone();
    return write_local(*text, &zone, time, pattern, kStandard);
}

int std_utimetostmstr(ZnStringW* text, utime from, utime to, const char16_t* pattern, int) {
    if (!text) return 1;
    return write_range(*text, from, to,
                       [&](ZnStringW& one, utime time) { std_utimetostmstr(&one, time, pattern); });
}

int dir_utimetostmstr(ZnStringW* text, utime time, const char16_t* pattern, int) {
    if (!text) return 2;
    const TIME_ZONE_INFORMATION zone = platform::time_zone();
    return write_local(*text, &zone, time, pattern, kFileName);
}

// Always in the form for file names: the pattern is not read.
int dir_utimetostmstr(ZnStringW* text, utime from, utime to, const char16_t*, int) {
    if (!text) return -1;
    return write_range(*text, from, to,
                       [](ZnStringW& one, utime time) { dir_utimetostmstr(&one, time, nullptr); });
}

std::u16string time_as(utime time, const std::u16string& pattern) {
    ZnStringW text;
    utimetostmstr(&text, time, pattern.empty() ? nullptr : pattern.c_str());
    return text.str();
}

std::u16string with_milliseconds(std::u16string pattern) {
    const size_t seconds = pattern.find(u"ss");
    return seconds == pattern.npos ? pattern : pattern.insert(seconds + 2, u".ms ");
}

std::u16string TimeFormat::date_of(utime moment) const {
    return time_as(moment, date.empty() ? kUsualDate : date);
}

std::u16string TimeFormat::clock_of(utime moment) const {
    return time_as(moment, time.empty() ? kUsualClock : time);
}

std::u16string TimeFormat::moment_of(utime moment) const {
    return date_of(moment) + u" " + clock_of(moment);
}

std::u16string TimeFormat::span_of(utime from, utime to) const {
    const std::u16string pattern = with_milliseconds(time.empty() ? kUsualClock : time);
    return time_as(from, pattern) + kBetween + time_as(to, pattern);
}

}  // namespace zn
