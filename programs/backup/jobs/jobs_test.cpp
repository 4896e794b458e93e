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

std::vector<BakJob> schedule(std::initializer_list<cfgSET_BACKSCHD_ITEM> entries) {
    cfgSET_BACKSCHD record;
    record.items = entries;
    return scheduled_jobs(record, {{}, kShop});
}

// "E:\a+" is an entry of the schedule, and "E:\a 2" its run of two days ago.
std::vector<std::u16string> names(const BakJobList& list) {
    std::vector<std::u16string> names;
    for (const BakJob& job : list.jobs()) {
        names.push_back(job.is_scheduled() ? job.path : job.svrname);
        if (job.rule) names.back() += u'+';
        if (job.is_run()) names.back() += platform::format(u" %d", int((now() - job.due) / kDay));
    }
    return names;
}

void set_state(BakJobList& list, int row, BakJob::State state) {
    list.Change(row, [state](BakJob& job) { job.state = state; });
}

constexpr auto any = [](const BakJob&) { return true; };
using State = BakJob::State;
using AllTurns = std::map<std::u16string, BakTurns>;

// Here nights are 24 hours apart, so this is in a zone that never changes its clocks.
class BakJobs : public testing::Test {
 protected:
    BakJobs() { setenv("TZ", "Asia/Tokyo", 1); }
    ~BakJobs() override { unsetenv("TZ"); }
};

TEST_F(BakJobs, ExportsComeFirstAndTheRunningOneKeepsItsPlace) {
    BakJobList list;
    EXPECT_EQ(list.Next(any), -1);
    list.TakeSchedule(schedule({entry(u"E:\\a", 0)}));
    EXPECT_EQ(list.Next(any), -1);
    AllTurns turns{{list.get(0)->entry, {{now() - kDay, now()}}}};
    list.PlanRuns(now(), turns);
    BakJob of_another_pc = an_export(u"4");
    of_another_pc.orderer = u"clerk";
    list.Add(of_another_pc);
    for (const char16_t* name : {u"1", u"2", u"3"}) list.Add(an_export(name));
    ASSERT_THAT(names(list), ElementsAre(u"E:\\a+", u"E:\\a 0", u"4", u"1", u"2", u"3"));
    EXPECT_EQ(list.Next(any), 3);
    EXPECT_EQ(list.Next([](const BakJob& job) { return job.svrname < u"1" || job.svrname > u"3"; }),
              1);
    list.Finish(1);
    EXPECT_EQ(list.Next([](const BakJob& job) { return job.svrname == u"4"; }), 1);
    list.Finish(1);

    set_state(list, 2, State::kRunning);
    EXPECT_FALSE(list.Move(1, 1) || list.Move(3, -1) || list.Move(0, -1) || list.Move(3, 1));
    EXPECT_TRUE(list.Move(0, 1));
    EXPECT_THAT(names(list), ElementsAre(u"1", u"E:\\a+", u"2", u"3"));
    EXPECT_EQ(list.running(), 2);
}

TEST_F(BakJobs, EachMissedNightBecomesARunAndTheLatestComesFirst) {
    BakJobList list;
    list.TakeSchedule(schedule({entry(u"E:\\a", 0)}));
    AllTurns turns{{list.get(0)->entry, {{now() - 3 * kDay, now()}}}};
    list.PlanRuns(now(), turns);
    EXPECT_THAT(names(list), ElementsAre(u"E:\\a+", u"E:\\a 0", u"E:\\a 1", u"E:\\a 2"));
    EXPECT_GT(list.get(0)->due, now());
    EXPECT_TRUE(list.get(1)->is_missed && list.get(3)->is_missed);
    EXPECT_NE(list.get(1)->number, 0);
    list.PlanRuns(now(), turns);
    EXPECT_EQ(list.count(), 4);

    for (const int row : {1, 2}) set_state(list, row, State::kLacksTarget);
    EXPECT_EQ(list.Next(any), 3);
    list.Finish(3);
    EXPECT_EQ(list.Next(any), -1);
    list.Admit([](const BakJob& job) { return job.state == State::kLacksTarget; });
    EXPECT_EQ(list.Next(any), 1);
}

// A running console looks for due runs at least once a minute. So when a run became due in a longer
// pause, no console was running.
TEST_F(BakJobs, ARunIsMissedWhenNoConsoleWasRunning) {
    for (const bool is_missed : {false, true}) {
        BakJobList list;
        list.TakeSchedule(schedule({entry(u"E:\\a", 0)}));
        AllTurns turns{{list.get(0)->entry, {{now(), now()}}}};
        list.PlanRuns(now(), turns);
        const utime due = list.get(0)->due;
        list.PlanRuns(due - (is_missed ? kHour : kSecond), turns);
        ASSERT_EQ(list.count(), 1);
        list.PlanRuns(due + (is_missed ? kHour : 0), turns);
        ASSERT_EQ(list.count(), 2);
        EXPECT_EQ(list.get(1)->is_missed, is_missed);
    }
}

TEST_F(BakJobs, AClockThatGoesBackRepeatsOnlyTheNightsItHadLeaptOver) {
    BakJobList list;
    list.TakeSchedule(schedule({entry(u"E:\\a", 0)}));
    AllTurns turns{{list.get(0)->entry, {{now(), now()}}}};
    list.PlanRuns(now(), turns);
    const utime due = list.get(0)->due;
    const struct {
        utime now;
        int runs;
    } looks[] = {{due + kSecond, 1},      {due - kSecond, 0}, {due, 0},
                 {due + 3 * kDay + 1, 3}, {due + kHour, 0},   {due + kDay, 1},
                 {due + 2 * kDay + 1, 1}};
    for (const auto& look : looks) {
        list.PlanRuns(look.now, turns);
        EXPECT_EQ(list.count() - 1, look.runs) << look.now - due;
        for (; list.count() > 1; list.Finish(1)) turns.begin()->second[list.get(1)->due] = look.now;
    }
}

TEST_F(BakJobs, AClockThatIsYearsAheadMakesOnlyFiftyRunsAtATime) {
    BakJobList list;
    list.TakeSchedule(schedule({entry(u"E:\\a", 0)}));
    AllTurns turns{{list.get(0)->entry, {{now(), now()}}}};
    for (int looks = 0; looks < 3; ++looks) list.PlanRuns(now() + 9000 * kDay, turns);
    EXPECT_EQ(list.count(), 51);
    list.Finish(1);
    list.PlanRuns(now() + 9000 * kDay, turns);
    EXPECT_EQ(list.count(), 51);
}

// Daylight time begins during the second run's range. So the range's start is 24 hours later than
// in the first run, but its end and the run's start only 23.
TEST_F(BakJobs, TheScheduleFileGetsTheTimesOfTheNextRun) {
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

TEST_F(BakJobs, DeletingAnEntryRemovesItsRunsAndChangingItKeepsThem) {
    BakJobList list;
    list.Add(an_export(u"export"));
    const auto a = entry(u"E:\\a", 0), b = entry(u"E:\\b", 0);
    list.TakeSchedule(schedule({a, b}));
    AllTurns turns;
    for (const int row : {1, 2}) turns[list.get(row)->entry] = {{now() - kDay, now()}};
    list.PlanRuns(now(), turns);
    ASSERT_EQ(list.count(), 5);
    set_state(list, 3, State::kRunning);
    EXPECT_TRUE(list.TakeSchedule(schedule({entry(u"E:\\a", kHour), b})));
    EXPECT_THAT(names(list), ElementsAre(u"export", u"E:\\a 0", u"E:\\b 0", u"E:\\a+", u"E:\\b+"));
    EXPECT_TRUE(list.TakeSchedule(schedule({b})));
    EXPECT_THAT(names(list), ElementsAre(u"export", u"E:\\a 0", u"E:\\b 0", u"E:\\b+"));
    list.Finish(1);
    set_state(list, 1, State::kRunning);
    EXPECT_FALSE(list.TakeSchedule({}));
    EXPECT_THAT(names(list), ElementsAre(u"export"));
}

TEST_F(BakJobs, TextsSayWhatIsCopiedWhenAndWhereTo) {
    const BakTimeFormat format{u"YYYY/MM/DD", u""};
    BakJob film = an_export(u"shop");
    film.storagetype = DT_REMOVABLE, film.path = u"F:\\", film.cambit = 5;
    EXPECT_EQ(film.starttime, 10 * kHour);
    EXPECT_EQ(film.endtime, 11 * kHour + 999);  // so the last pictures are copied, too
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

    BakJob nightly = schedule({entry(u"E:\\a", 0)}).front();
    plan_run(nightly, {}, now());
    EXPECT_THAT(row_texts(nightly, format),
                ElementsAre(u"IDS_BAK_TYPE_SCHEDULE", format.text_of(nightly.due),
                            format.text_of(nightly.starttime, nightly.endtime), u"Time",
                            u"IDS_BAK_SCHEDULE_DAILY"));
}

}  // namespace
}  // namespace zn
