#include "programs/setup/backups/entries.h"

#include "app/panels/shared/camera_name.h"
#include "app/panels/shared/panel_help.h"
#include "common/text/zn_string.h"
#include "common/time/time_format.h"
#include "common/time/utime.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/text/format.h"
#include "programs/setup/page/fields.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

using platform::format;

struct Moment {
    uint16_t month, day, weekday;
    utime clock;  // a time of day on any date
};

Moment start_of(const BakEntry& e) {
    return {e.uStartMonth, e.uStartDay, e.uStartTimeDOW, e.utStartTime};
}
Moment range_start_of(const BakEntry& e) {
    return {e.uRangeStartMonth, e.uRangeStartDay, e.uRangeStartDOW, e.utRangeStart};
}
Moment range_end_of(const BakEntry& e) {
    return {e.uRangeEndMonth, e.uRangeEndDay, e.uRangeEndDOW, e.utRangeEnd};
}

std::u16string text_of(uint8_t period, const Moment& moment, const char16_t* time_format) {
    const std::u16string clock = TimeFormat{.time = time_format}.clock_of(moment.clock);
    if (period == kBakWeekly && moment.weekday < std::size(kWeekdayTexts))
        return format(u"(%s) %s", LoadStringW(kWeekdayTexts[moment.weekday]), clock);
    if (period == kBakMonthly) return format(u"(%d) %s", moment.day, clock);
    if (period != kBakYearly) return clock;
    const std::u16string month = format(u"IDS_MONTH_%d", moment.month);
    return format(u"(%s/%d) %s", LoadStringW(month.c_str()), moment.day, clock);
}

std::u16string content_text(const BakEntry& entry) {
    const std::u16string cameras = camera_names(current_ctx(), entry.cbCtgItem);
    std::u16string kinds;
    for (const RecordingKind& kind : kRecordingKinds) {
        if (kind.bits != kRecAudio && (entry.uCtg & kind.bits) == kind.bits)
            kinds += (kinds.empty() ? u"" : u", ") + std::u16string(LoadStringW(kind.text_id));
    }
    return kinds.empty() ? cameras : cameras + u" (" + kinds + u')';
}

// How far a moment lies into its period, as if all months were equally long.
utime place_of(uint8_t period, const Moment& moment) {
    constexpr int kLongestMonth = 31;
    const utime reading = utime_to_localutime(moment.clock);
    const int day = period == kBakWeekly    ? moment.weekday
                    : period == kBakMonthly ? moment.day
                    : period == kBakYearly  ? moment.month * kLongestMonth + moment.day
                                            : 0;
    return day * kDay + (reading % kDay + kDay) % kDay;
}

}  // namespace

std::array<std::u16string, 6> row_texts(int number, const BakEntry& entry,
                                        const char16_t* time_format) {
    const uint8_t period = entry.uTimeType;
    return {format(u"%d", number),
            entry.szBackListName.c_str(),
            period < std::size(kPeriodTexts) ? LoadStringW(kPeriodTexts[period]) : u"",
            text_of(period, start_of(entry), time_format),
            text_of(period, range_start_of(entry), time_format) + u" ~ " +
                text_of(period, range_end_of(entry), time_format),
            content_text(entry)};
}

std::u16string refusal(const BakEntry& entry) {
    const bool is_disc = entry.uMediaType & (DT_CDRW | DT_DVDRW);
    if (!entry.uMediaType || (!is_disc && !is_folder_path(entry.szMediaPath.c_str())))
        return u"IDS_SEL_TYPE";
    const uint8_t period = entry.uTimeType;
    const utime start = place_of(period, start_of(entry)),
                range_end = place_of(period, range_end_of(entry));
    if (range_end == place_of(period, range_start_of(entry)) ||
        (start >= range_end && start / kMinute == range_end / kMinute))
        return u"IDS_BAK_DATETIME_ERROR";
    if (!entry.cbCtgItem) return u"IDS_SEL_CAM_ONEMORE";
    return entry.uCtg & ~kRecAudio ? u"" : u"IDS_BAK_SEL_BACKUP_TYPE";
}

int days_in_month(int month) {
    constexpr int kLeapYear = 2024;
    return GetDayCount(kLeapYear, month);
}

}  // namespace zn
