#include "programs/playback/search/results/texts.h"

#include "common/time/utime.h"

namespace zn {
namespace {

constexpr char16_t kUsualDate[] = u"YYYY/MM/DD", kUsualTime[] = u"HH:mm:ss";

}  // namespace

std::u16string span_text(utime start, utime end, std::u16string time_format) {
    if (time_format.empty()) time_format = kUsualTime;
    if (const size_t seconds = time_format.find(u"ss"); seconds != time_format.npos)
        time_format.insert(seconds + 2, u".ms ");
    ZnStringW text;
    utimetostmstr(&text, start, end, time_format.c_str());
    return text.c_str();
}

std::u16string clock_text(utime time, const char16_t* time_format) {
    ZnStringW text;
    utimetostmstr(&text, time, *time_format ? time_format : kUsualTime);
    return text.c_str();
}

std::u16string moment_text(utime time, std::u16string date_format, std::u16string time_format) {
    if (date_format.empty()) date_format = kUsualDate;
    if (time_format.empty()) time_format = kUsualTime;
    ZnStringW text;
    std_utimetostmstr(&text, time, (date_format + u" " + time_format).c_str());
    return text.c_str();
}

}  // namespace zn
