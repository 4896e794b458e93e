#include "programs/backup/jobs/job_texts.h"

#include <algorithm>

#include "app/context/recorders/ctx_mgr.h"
#include "app/panels/backup/backup_choices.h"
#include "app/panels/shared/camera_name.h"
#include "common/time/time_format.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr const char16_t* kPeriods[] = {u"IDS_BAK_SCHEDULE_DAILY", u"IDS_BAK_SCHEDULE_WEEKLY",
                                        u"IDS_BAK_SCHEDULE_MONTHLY", u"IDS_BAK_SCHEDULE_YEARLY"};

std::u16string kind_text(const BakJob& job) {
    return LoadStringW(job.is_scheduled() ? u"IDS_BAK_TYPE_SCHEDULE" : u"IDS_BAK_TYPE_INSTANT");
}

std::u16string period_text(const BakJob& job) {
    return job.rule ? LoadStringW(kPeriods[job.rule->period]) : u"";
}

std::u16string medium_text(const BakJob& job) {
    const auto found =
        std::ranges::find(kBackupMedia, static_cast<int32_t>(job.storagetype), &Choice::value);
    return found == std::end(kBackupMedia) ? bak_kind(job.backuptype).name
                                           : LoadStringW(found->text_id);
}

std::u16string cameras_text(const BakJob& job) {
    return camera_names(GetCtxMgr() ? GetCtxMgr()->GetCtx(job.recorder) : nullptr, job.cambit);
}

}  // namespace

std::u16string BakTimeFormat::pattern() const {
    if (date.empty()) return {};
    return date + (time.empty() ? u" HH:mm:ss" : u' ' + time);
}

std::u16string BakTimeFormat::text_of(utime moment) const { return time_as(moment, pattern()); }

std::u16string BakTimeFormat::text_of(utime from, utime to) const {
    return text_of(from) + u" ~ " + text_of(to);
}

std::array<std::u16string, 5> row_texts(const BakJob& job, const BakTimeFormat& format) {
    return {kind_text(job),
            job.is_scheduled()         ? format.text_of(job.due)
            : job.is_still_happening() ? format.text_of(job.endtime)
                                       : LoadStringW(u"IDS_BAK_START_TIME_NEXT"),
            job.is_pictures() ? format.text_of(job.starttime)
                              : format.text_of(job.starttime, job.endtime),
            bak_kind(job.backuptype).name, period_text(job)};
}

std::u16string detail_text(const BakJob& job, const BakTimeFormat& format) {
    const auto entry = [](const char16_t* label_id, const std::u16string& text) {
        return platform::format(u"%s : %s", LoadStringW(label_id), text);
    };
    std::u16string text = entry(u"IDS_BAK_LIST_COLUMN_TYPE", kind_text(job)) + u'-' +
                          (job.rule ? period_text(job) : bak_kind(job.backuptype).name) + u", " +
                          entry(u"IDS_BAK_DEVICE", medium_text(job)) + u'-' + job.path + u",\n";
    if (job.is_scheduled())
        text += entry(u"IDS_BAK_LIST_COLUMN_START_TIME", format.text_of(job.due)) + u",\n";
    return text +
           entry(u"IDS_BAK_LIST_COLUMN_TIME_RANGE", format.text_of(job.starttime, job.endtime)) +
           u",\n" + cameras_text(job);
}

std::u16string copied_text(const BakJob& job, const BakTimeFormat& format) {
    // The left-to-right mark keeps the times in order after a name that is written from right to
    // left.
    return cameras_text(job) + u"\u200E, " + format.text_of(job.starttime, job.endtime);
}

}  // namespace zn
