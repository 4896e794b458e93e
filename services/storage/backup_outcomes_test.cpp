#include "services/storage/backup_outcomes.h"

#include <gmock/gmock.h>

#include "common/files/fs.h"

namespace zn {
namespace {

using testing::ElementsAre, testing::IsEmpty;

std::vector<std::u16string> logged() {
    std::vector<std::u16string> failures;
    EXPECT_TRUE(log_backup_failures(
        [&](const BackupOutcome& failed) { failures.push_back(failed.failure); }));
    return failures;
}

TEST(BackupOutcomes, EachFailureIsLoggedOnceAndTheLastOfEachEntryStays) {
    fs_del_file(u"bakdone.xml");
    EXPECT_THAT(logged(), IsEmpty());
    const std::vector<BackupOutcome> night{
        {.entry = u"E:\\ & 1", .time = 1, .failure = u"\"full\""},
        {.entry = u"F:\\", .time = 2, .size = uint64_t{5} << 32},
        {.time = 3, .failure = u"gone"}};
    ASSERT_TRUE(add_backup_outcomes(night));
    ASSERT_TRUE(add_backup_outcomes({{.time = 4, .folder = u"E:\\copy"}}));
    EXPECT_THAT(logged(), ElementsAre(u"\"full\"", u"gone"));
    EXPECT_THAT(logged(), IsEmpty());

    ASSERT_TRUE(add_backup_outcomes({{.entry = u"E:\\ & 1", .time = 5}}));
    std::vector<utime> times;
    for (const BackupOutcome& outcome : read_backup_outcomes()) times.push_back(outcome.time);
    EXPECT_THAT(times, ElementsAre(2, 4, 5));
    EXPECT_EQ(read_backup_outcomes()[0].size, uint64_t{5} << 32);
}

}  // namespace
}  // namespace zn
