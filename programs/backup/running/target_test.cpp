#include "programs/backup/running/target.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "platform/testing/stick.h"
#include "platform/testing/test_aid.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

TEST(Target, DeletesAnUnfinishedCopyOnlyForANewOneThatWillHaveItAll) {
    const std::string half(60'000, 'x');
    const std::u16string folder = u"E:\\night", file = folder + u" (unfinished)\\half";
    BakJob job;
    job.backuptype = kBakBmp;
    job.cambit = 1;
    job.storagetype = DT_FIXED;
    job.path = u"E:\\";
    job.folder = folder;
    job.backupsize = half.size();
    struct Case {
        double room;  // the drive's size, as a multiple of the unfinished copy on it
        bool is_still_recorded;
        Preparation::Result result;
        bool keeps_half;
    };
    for (const auto& [room, is_still_recorded, result, keeps_half] :
         {Case{3, true, Preparation::kReady, true}, Case{1.5, true, Preparation::kReady, false},
          Case{1.5, false, Preparation::kNoRoom, true}}) {
        const zntest::TempFolder drive;
        const auto limit = static_cast<uint64_t>(half.size() * room);
        platform::set_drive(
            {u'E', platform::DriveKind::kFixed, false, false, u"", drive.path(), limit});
        ASSERT_TRUE(fs_mak_dir((folder + u" (unfinished)").c_str()));
        ASSERT_TRUE(fs_replace_file(file.c_str(), half.data(), half.size()));
        EXPECT_EQ(prepare_backup(job, u"", is_still_recorded).result, result);
        EXPECT_EQ(fs_is_exist(file.c_str()), keeps_half);
        platform::detach_drive(u'E');
    }
}

const zntest::Part stick_user("backs up onto a stick", [](zntest::Channel& parent) -> int {
    const std::string stick = zntest::mount_stick();
    parent.say(stick.empty() ? "may not mount" : "mounted");
    if (stick.empty()) return 0;
    BakJob job;
    job.backuptype = kBakBmp;
    job.cambit = 1;
    job.storagetype = DT_REMOVABLE;
    for (const auto& [path, result] : {std::pair{u"U:\\", Preparation::kReady},
                                       {u"U:\\ONE", Preparation::kReady},
                                       {u"U:\\TWO", Preparation::kNoDrive}}) {
        job.path = path;
        EXPECT_EQ(prepare_backup(job, u"", true).result, result);
        EXPECT_EQ(room_in(path).has_value(), result == Preparation::kReady);
    }
    EXPECT_FALSE(std::filesystem::is_empty(stick));
    return testing::Test::HasFailure();
});

// A backup that was ordered on another PC names only the drive U:, which stands for all USB sticks.
TEST(Target, TheLetterOfAllSticksMeansTheOneThatIsPluggedIn) {
    zntest::Process user("backs up onto a stick");
    if (user.hear() != "mounted") GTEST_SKIP() << "needs the right to mount a disk";
    EXPECT_EQ(user.wait(), 0);
}

}  // namespace
}  // namespace zn
