#include "services/storage/backup_outcomes.h"

#include <gmock/gmock.h>

#include "common/files/fs.h"

namespace zn {
namespace {

using testing::ElementsAre, testing::IsEmpty;

std::vector<std::u16string> logged() {
    std::vector<std::u16string> lines;
    EXPECT_TRUE(log_backup_outcomes([&](const BackupOutcome& outcome) {
        lines.push_back(outcome.has_failed() ? outcome.failure : outcome.remark);
    }));
    return lines;
}

std::vector<utime> times() {
    std::vector<utime> times;
    for (const BackupOutcome& outcome : read_backup_outcomes()) times.push_back(outcome.time);
    return times;
}

TEST(BackupOutcomes, LogsEachFailureOnceAndKeepsTheLastOfEachEntry) {
    fs_del_file(u"bakdone.xml");
    EXPECT_THAT(logged(), IsEmpty());
    const std::vector<BackupOutcome> night{
        {.entry = u"E:\\ & 1", .time = 1, .failure = u"\"full\""},
        {.entry = u"F:\\", .due = 7, .time = 2, .size = uint64_t{5} << 32, .remark = u"quiet"},
        {.time = 3, .failure = u"gone"}};
    ASSERT_TRUE(add_backup_outcomes(night));
    ASSERT_TRUE(add_backup_outcomes({{.time = 4, .folder = u"E:\\copy"}}));
    EXPECT_THAT(logged(), ElementsAre(u"\"full\"", u"quiet", u"gone"));
    EXPECT_THAT(logged(), IsEmpty());

    for (utime time = 5; time < 15; ++time)
        ASSERT_TRUE(add_backup_outcomes({{.entry = u"E:\\ & 1", .time = time}}));
    EXPECT_THAT(times(), ElementsAre(2, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14));
    EXPECT_EQ(read_backup_outcomes()[0].size, uint64_t{5} << 32);
    EXPECT_EQ(read_backup_outcomes()[0].due, 7);
}

TEST(BackupOutcomes, TheLatestNightIsForgottenLast) {
    fs_del_file(u"bakdone.xml");
    // Two outcomes from a time when the clock was ahead. They don't count, and are forgotten first.
    ASSERT_TRUE(add_backup_outcomes({{.entry = u"E:\\", .due = INT64_MAX}}));
    ASSERT_TRUE(add_backup_outcomes(
        {{.entry = u"E:\\", .due = getcurutime(), .noted = getcurutime() + kDay}}));
    // A user has left out the run that is due in an hour. This is the 0 in the results below.
    ASSERT_TRUE(add_backup_outcomes({{.entry = u"E:\\", .due = getcurutime() + kHour}}));
    // Twelve nights are copied, the latest first.
    for (utime due = 12; due > 0; --due)
        ASSERT_TRUE(add_backup_outcomes({{.entry = u"E:\\", .due = due, .time = due}}));
    EXPECT_THAT(times(), ElementsAre(4, 5, 6, 7, 8, 9, 10, 11, 12, 0));

    // The backup that has ended last is of the earliest night, and has failed. Its outcome is kept
    // while the backup console's list shows this failure: until the next backup has ended.
    const BackupOutcome failed{
        .entry = u"E:\\", .due = 1, .time = 13, .failure = u"full", .is_logged = 1};
    ASSERT_TRUE(add_backup_outcomes({failed}));
    EXPECT_THAT(times(), ElementsAre(13, 4, 5, 6, 7, 8, 9, 10, 11, 12, 0));
    ASSERT_TRUE(add_backup_outcomes({{.entry = u"E:\\", .due = 13, .time = 14}}));
    EXPECT_THAT(times(), ElementsAre(5, 6, 7, 8, 9, 10, 11, 12, 14, 0));
}

TEST(BackupOutcomes, KeepsThoseOfADeletedEntryOnlyUntilTheyAreLogged) {
    fs_del_file(u"bakdone.xml");
    ASSERT_TRUE(add_backup_outcomes({{.entry = u"old", .time = 1},
                                     {.entry = u"old", .time = 2, .failure = u"full"},
                                     {.entry = u"new", .time = 3},
                                     {.time = 4}}));
    ASSERT_TRUE(keep_backup_outcomes_of({u"new"}));
    EXPECT_THAT(times(), ElementsAre(2, 3, 4));
    EXPECT_EQ(read_backup_outcomes()[0].entry, kNoEntry);
    EXPECT_THAT(logged(), ElementsAre(u"full"));
    ASSERT_TRUE(keep_backup_outcomes_of({u"new"}));
    EXPECT_THAT(times(), ElementsAre(3, 4));
}

}  // namespace
}  // namespace zn
