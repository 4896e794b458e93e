#include <gmock/gmock.h>

#include "common/time/utime.h"
#include "config/setup_manager.h"
#include "platform/files/root.h"
#include "programs/backup/jobs/bak_job_list.h"
#include "programs/backup/jobs/job_texts.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

using testing::ElementsAre;

const ipkey kShop(0x0A000007, 12000);

utime now() {
    utime time = 0;
    getcurutime(&time);
    return time;
}

ListedBackup order(const std::u16string& name, uint32_t format = 2) {
    ListedBackup ordered;
    ordered.svrname = name;
    ordered.backuptype = format;
    ordered.starttime = 10 * kHour + 750;
    ordered.endtime = 11 * kHour + 999;
    return ordered;
}

BakJob an_export(const std::u16string& name) { return export_job(order(name), kShop); }

cfgSET_BACKSCHD_ITEM entry(const char16_t* path, utime clock) {
    cfgSET_BACKSCHD_ITEM entry;
    utime local = clock + kUnixEpoch;
    localutime_to_utime(local, entry.utStartTime);
    entry.utRangeEnd = entry.utStartTime;
    entry.cbCtgItem = 6;
    entry.uCtg = 0x201;
    entry.uMediaType = DT_FIXED;
    entry.szMediaPath = path;
    return entry;
}

// Entered at that time.
std::vector<BakJob> schedule(std::initializer_list<cfgSET_BACKSCHD_ITEM> entries, utime at) {
    cfgSET_BACKSCHD record;
    record.items = entries;
    std::vector<BakJob> jobs = scheduled_jobs(record, {{}, kShop});
    for (BakJob& job : jobs) {
        job.turns = {{at, false}};
        plan_run(job, now());
    }
    return jobs;
}

std::vector<std::u16string> names(const BakJobList& list) {
    std::vector<std::u16string> names;
    for (const BakJob& job : list.jobs())
        names.push_back(job.is_scheduled() ? job.path : job.svrname);
    return names;
}

constexpr auto any = [](const BakJob&) { return true; };

TEST(BakJobs, ExportsComeFirstAndTheRunningOneKeepsItsPlace) {
    BakJobList list;
    EXPECT_EQ(list.Next(now(), any), -1);
    list.TakeSchedule(schedule({entry(u"E:\\a", 0)}, now() - 2 * kDay));
    for (const char16_t* name : {u"1", u"2", u"3"}) list.Add(an_export(name));
    EXPECT_EQ(list.Next(now(), any), 1);
    EXPECT_EQ(list.Next(now(), &BakJob::is_scheduled), 0);
    BakJob of_another_pc = an_export(u"4");
    of_another_pc.orderer = u"clerk";
    list.Add(of_another_pc);
    const auto is_no_own = [](const BakJob& job) {
        return job.is_scheduled() || !job.orderer.empty();
    };
    EXPECT_EQ(list.Next(now(), is_no_own), 0);
    EXPECT_EQ(list.Next(now() - 3 * kDay, is_no_own), 4);
    list.Finish(4, true);

    list.SetState(2, BakJob::State::kRunning);
    EXPECT_FALSE(list.Move(1, 1) || list.Move(3, -1) || list.Move(0, -1) || list.Move(3, 1));
    EXPECT_TRUE(list.Move(0, 1));
    EXPECT_THAT(names(list), ElementsAre(u"1", u"E:\\a", u"2", u"3"));
    EXPECT_EQ(list.running(), 2);
    list.Finish(2, true);
    EXPECT_THAT(names(list), ElementsAre(u"1", u"E:\\a", u"3"));
}

TEST(BakJobs, AScheduledJobComesBackWithItsNextRun) {
    BakJobList list;
    list.TakeSchedule(schedule({entry(u"E:\\a", 0), entry(u"E:\\b", 0)}, now() - 2 * kDay));
    const utime first = list.get(0)->due;
    EXPECT_TRUE(list.get(0)->is_missed);
    list.Begin(0);
    list.SetFolder(0, u"E:\\a\\copy");
    EXPECT_NE(list.get(0)->number, 0);
    list.PlanRuns(now());
    EXPECT_EQ(list.get(0)->due, first);
    list.Finish(0, true);
    EXPECT_THAT(names(list), ElementsAre(u"E:\\b", u"E:\\a"));
    EXPECT_EQ(list.get(1)->number, 0);
    EXPECT_EQ(list.get(1)->due, NextStartTime(first + 1, *list.get(1)->rule));
    list.PassOver(1, now());
    EXPECT_GT(list.get(1)->due, now());
    // Not due before tomorrow: leaving it out does nothing.
    EXPECT_FALSE(list.LeaveOut(1));
}

// Within each minute, the console looks at the clock.
TEST(BakJobs, ARunIsMissedWhenNobodyWasThere) {
    const utime entered = now();
    BakJob job = schedule({entry(u"E:\\a", 0)}, entered).front();
    const utime due = job.due;
    const struct {
        utime before, now;
        bool is_missed;
    } cases[] = {{due - kSecond, due, false}, {due - kHour, due + kHour, true}};
    for (const auto& looks : cases) {
        BakJob waiting = job;
        plan_run(waiting, looks.before);
        EXPECT_FALSE(plan_run(waiting, looks.now));
        EXPECT_EQ(waiting.is_missed, looks.is_missed);
        plan_run(waiting, looks.now + kHour);  // while it waits for its turn
        EXPECT_EQ(waiting.is_missed, looks.is_missed);
    }
}

// As when daylight time begins: the day has 23 hours, and the range begins at the same one.
TEST(BakJobs, AnEntryWithTheTimesOfItsRunMovesOnToThoseOfTheNext) {
    const auto run = [](utime due, utime from, utime to) {
        BakJob job;
        job.due = due, job.starttime = from, job.endtime = to;
        return job;
    };
    const BakJob before = run(70 * kHour, 60 * kHour, 69 * kHour),
                 after = run(93 * kHour, 84 * kHour, 92 * kHour);
    cfgSET_BACKSCHD schedule{.items = {{.utStartTime = kHour, .utRangeEnd = kHour},
                                       {.utStartTime = before.due,
                                        .utRangeStart = before.starttime,
                                        .utRangeEnd = before.endtime}}};
    SetupManager::SetRepositoryName(
        (std::u16string(platform::kProgramFolder) + u"\\setup").c_str());
    SetupManager settings;
    ASSERT_EQ(settings.Save(&schedule, kSetupBackupSchedule), kSetupDone);
    EXPECT_TRUE(AdvanceScheduleFile(before, after));
    ASSERT_EQ(settings.Load(&schedule, kSetupBackupSchedule, 0), kSetupDone);
    EXPECT_EQ(schedule.items[0].utStartTime, kHour);
    EXPECT_EQ(schedule.items[1].utStartTime, after.due);
    EXPECT_EQ(schedule.items[1].utRangeStart, after.starttime);
    EXPECT_EQ(schedule.items[1].utRangeEnd, after.endtime);
}

TEST(BakJobs, OnlyWhatHasChangedInTheScheduleIsReplaced) {
    BakJobList list;
    list.Add(an_export(u"export"));
    list.TakeSchedule(schedule({entry(u"E:\\a", 0), entry(u"E:\\b", 0)}, now() - 2 * kDay));
    const utime due = list.get(1)->due;
    list.SetState(1, BakJob::State::kRunning);

    EXPECT_TRUE(list.TakeSchedule(schedule({entry(u"E:\\c", 0), entry(u"E:\\a", 0)}, now())));
    EXPECT_THAT(names(list), ElementsAre(u"export", u"E:\\c", u"E:\\a"));
    EXPECT_TRUE(list.running() == 2 && list.get(2)->due == due);
    // What the changed entry was copying is finished.
    EXPECT_TRUE(list.TakeSchedule(schedule({entry(u"E:\\a", kHour)}, now())));
    EXPECT_THAT(names(list), ElementsAre(u"export", u"", u"E:\\a"));
    EXPECT_TRUE(list.running() == 1 && list.get(1)->due == due && list.get(2)->is_scheduled());
    list.Finish(1, true);
    list.Begin(1);
    EXPECT_FALSE(list.TakeSchedule({}));
    EXPECT_EQ(list.running(), -1);
}

TEST(BakJobs, TextsSayWhatIsCopiedWhenAndWhereTo) {
    const BakTimeFormat format{u"YYYY/MM/DD", u""};
    BakJob film = an_export(u"shop");
    film.storagetype = DT_REMOVABLE, film.path = u"F:\\", film.cambit = 5;
    EXPECT_EQ(film.starttime, 10 * kHour);
    EXPECT_EQ(film.endtime, 11 * kHour);
    const std::u16string from = format.text_of(film.starttime), to = format.text_of(film.endtime);
    EXPECT_THAT(row_texts(film, format),
                ElementsAre(u"IDS_BAK_TYPE_INSTANT", u"IDS_BAK_START_TIME_NEXT", from + u" ~ " + to,
                            u"AVI", u""));
    EXPECT_EQ(detail_text(film, format),
              u"IDS_BAK_LIST_COLUMN_TYPE : IDS_BAK_TYPE_INSTANT-AVI, "
              u"IDS_BAK_DEVICE : IDS_BAK_REMOVABLE-F:\\,\n"
              u"IDS_BAK_LIST_COLUMN_TIME_RANGE : " +
                  from + u" ~ " + to + u",\nIDS_CAMERA 1, IDS_CAMERA 3");

    const BakJob picture = export_job(order(u"shop", 4), kShop);
    EXPECT_EQ(picture.starttime % kSecond, 750);
    EXPECT_EQ(row_texts(picture, format)[2], format.text_of(picture.starttime));

    const BakJob nightly = schedule({entry(u"E:\\a", 0)}, now()).front();
    EXPECT_THAT(row_texts(nightly, format),
                ElementsAre(u"IDS_BAK_TYPE_SCHEDULE", format.text_of(nightly.due),
                            format.text_of(nightly.starttime, nightly.endtime), u"Time",
                            u"IDS_BAK_SCHEDULE_DAILY"));
}

}  // namespace
}  // namespace zn
