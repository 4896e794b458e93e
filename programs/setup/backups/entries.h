// The texts that the page shows for a scheduled backup, and why a backup could not run. Needs no
// window.
#pragma once

#include <array>
#include <string>

#include "config/records/schedules.h"
#include "media/records/record_kinds.h"

namespace zn {

using BakEntry = cfgSET_BACKSCHD_ITEM;

constexpr const char16_t* kPeriodTexts[] = {u"IDS_BAK_SCHEDULE_DAILY", u"IDS_BAK_SCHEDULE_WEEKLY",
                                            u"IDS_BAK_SCHEDULE_MONTHLY",
                                            u"IDS_BAK_SCHEDULE_YEARLY"};
constexpr const char16_t* kWeekdayTexts[] = {u"IDS_SUN", u"IDS_MON", u"IDS_TUE", u"IDS_WED",
                                             u"IDS_THU", u"IDS_FRI", u"IDS_SAT"};

// The kinds of recordings that a backup can take. Users can't click the box for sound: the page
// checks it when they choose any other kind.
struct RecordingKind {
    const char16_t *box, *text_id;
    uint32_t bits;
};
constexpr RecordingKind kRecordingKinds[] = {
    {u"IDC_BAK_EVT_CON", u"IDS_EVT_NORMAL", kRecContinuous},
    {u"IDC_BAK_EVT_MOT", u"IDS_EVT_MOTION", kRecMotion | kRecObjectWatch},
    {u"IDC_BAK_EVT_ARM", u"IDS_EVT_ALARM", kRecAlarm},
    {u"IDC_BAK_EVT_EVT", u"IDS_BAK_EVENT",
     ~(kRecContinuous | kRecMotion | kRecAlarm | kRecPrealarm)},
    {u"IDC_BAK_EVT_PRE", u"IDS_EVT_PREARM", kRecPrealarm},
    {u"IDC_BAK_EVT_AUD", u"IDS_EVT_AUDIO", kRecAudio},
};

// The columns of the list: number, name, period, start, time range, and what is copied.
std::array<std::u16string, 6> row_texts(int number, const BakEntry& entry,
                                        const char16_t* time_format);
// The id of the text that says why the entry cannot run; empty when it can.
std::u16string refusal(const BakEntry& entry);

int days_in_month(int month);  // 1 to 12; February has 29

}  // namespace zn
