#include "upgrade/package/texts.h"

#include <iterator>

#include "platform/text/format.h"

namespace zn {
namespace {

constexpr const char16_t* kDays[] = {u"SUN", u"MON", u"TUE", u"WED", u"THU", u"FRI", u"SAT"};
constexpr const char16_t* kUnits[] = {u" KB", u" MB", u" GB", u" TB", u""};

std::u16string size_text(uint64_t bytes) {
    double value = bytes / 1024.0;
    size_t unit = 0;
    for (; value / 1024 > 0.1 && unit + 1 < std::size(kUnits); ++unit) value /= 1024;
    return platform::format(u"%0.1f%s", value, kUnits[unit]);
}

}  // namespace

void SystemTimeToString(const SYSTEMTIME& time, std::u16string& text) {
    const char16_t* const day = time.wDayOfWeek < std::size(kDays) ? kDays[time.wDayOfWeek] : u"";
    text = platform::format(u"%04d-%02d-%02d %s %02d:%02d:%02d %s", time.wYear, time.wMonth,
                            time.wDay, day, time.wHour % 12, time.wMinute, time.wSecond,
                            time.wHour > 12 ? u"PM" : u"AM");
}

void FileSizeToString(uint64_t bytes, std::u16string& text) { text = size_text(bytes); }

void NetSpeedToString(uint64_t bytes_a_second, std::u16string& text) {
    text = size_text(bytes_a_second);
    if (!text.ends_with(u'B')) return;
    text += u"/s";
}

}  // namespace zn
