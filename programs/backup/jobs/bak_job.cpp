#include "programs/backup/jobs/bak_job.h"

#include <atomic>

#include "client/media/backup/backup_item.h"
#include "common/program/module_path.h"
#include "common/time/utime.h"
#include "common/xml/key_path.h"
#include "media/records/record_kinds.h"
#include "platform/text/format.h"
#include "services/storage/stg_device.h"
#include "services/time/trusted_clock.h"

namespace zn {
namespace {

// Identifies an entry of the schedule by its settings, so that the backup console still knows after
// a restart which runs and outcomes in its files belong to the entry. Leaves out the times of the
// next run, which move on, and the recorder's login, which may change.
std::u16string entry_of(const BakJob& job) {
    std::u16string text = platform::format(u"%d", job.rule->period);
    for (const BakMoment& moment : {job.rule->start, job.rule->range_start, job.rule->range_end}) {
        text += platform::format(u" %d.%d.%d.%I64d", moment.month, moment.day, moment.weekday,
                                 moment.clock);
    }
    return text + platform::format(u" %I64x %x %u %d %s %s", job.cambit, job.evtmask,
                                   job.storagetype, job.device, job.driver, job.path);
}

}  // namespace

bool BakJob::is_pictures() const { return bak_kind(backuptype).is_pictures; }

bool BakJob::is_for_disc() const { return storagetype == DT_CDRW || storagetype == DT_DVDRW; }

bool BakJob::is_still_happening() const {
    const utime ms_left = endtime - trusted_now();
    return ms_left > 0 && ms_left <= kMinute;
}

// Counts from the time of the start, so that no number of an earlier console comes again.
int64_t new_job_number() {
    static std::atomic<int64_t> last = [] {
        utime now = 0;
        getcurutime(&now);
        return now;
    }();
    return ++last;
}

// A film begins with a whole second, because its folder is named after that.
BakJob export_job(const ListedBackup& ordered, const ipkey& recorder) {
    BakJob job{ordered, recorder};
    if (!job.is_pictures()) job.starttime -= job.starttime % kSecond;
    return job;
}

std::vector<BakJob> scheduled_jobs(const cfgSET_BACKSCHD& schedule, const BakJob& all) {
    std::vector<BakJob> jobs;
    for (const cfgSET_BACKSCHD_ITEM& entry : schedule.items) {
        if (entry.uTimeType > kBakYearly) continue;
        BakJob job = all;
        job.backuptype = kBakNative;
        job.cambit = entry.cbCtgItem;
        job.evtmask = entry.uCtg;
        job.audio = (entry.uCtg & kRecAudio) != 0;
        job.avicps = -1;
        job.storagetype = entry.uMediaType;
        job.device = entry.uMediaDevice;
        job.driver = entry.szDeviceName.c_str();
        job.path = entry.szMediaPath.c_str();
        job.rule = rule_of(entry);
        job.entry = entry_of(job);
        jobs.push_back(job);
    }
    return jobs;
}

bool plan_run(BakJob& entry, const BakTurns& turns, utime now) {
    const BakRun run = NextRun(*entry.rule, turns, now);
    if (run == BakRun{entry.due, {entry.starttime, entry.endtime}}) return false;
    entry.due = run.start;
    entry.starttime = run.range.start;
    entry.endtime = run.range.end;
    return true;
}

int AdvanceScheduleFile(const BakJob& before, const BakJob& after) {
    ZnStringW folder;
    GetModuleDir(folder);
    const XmlHandle file = xml_open((folder.str() + u"\\setup\\backschd.xml").c_str(), 0);
    constexpr char16_t kEntries[] = u"proj\\znset\\backschd";
    const struct {
        const char16_t* name;
        utime before, after;
    } times[] = {{u"utStartTime", before.due, after.due},
                 {u"utRangeStart", before.starttime, after.starttime},
                 {u"utRangeEnd", before.endtime, after.endtime}};
    int saved = 0;
    for (int i = 0; !saved && i < xml_get_child_cnt(file, kEntries, u"schditem"); ++i) {
        const std::u16string entry = platform::format(u"%s\\schditem#%d", kEntries, i);
        const bool is_it = std::ranges::all_of(times, [&](const auto& time) {
            utime stored = 0;
            xml_get_int64(file, entry.c_str(), time.name, &stored, 1, 0);
            return stored != 0 && stored == time.before;
        });
        if (!is_it) continue;
        for (const auto& time : times)
            xml_set_int64(file, entry.c_str(), time.name, &time.after, 1);
        saved = xml_save(file) == kXmlDone;
    }
    xml_close(file);
    return saved;
}

}  // namespace zn
