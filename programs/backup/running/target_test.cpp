#include "programs/backup/running/target.h"

#include <gtest/gtest.h>

#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "platform/testing/test_aid.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

TEST(Target, WhatAnInterruptedTryHasLeftGoesOnlyWhenTheNextOneNeedsItsRoom) {
    const std::string half(60'000, 'x');
    const std::u16string folder = u"E:\\night", file = folder + u" (unfinished)\\half";
    BakJob job;
    job.backuptype = kBakBmp;
    job.cambit = 1;
    job.storagetype = DT_FIXED;
    job.path = u"E:\\";
    job.folder = folder;
    job.backupsize = half.size();
    for (const bool has_room : {true, false}) {
        const zntest::TempFolder drive;
        const uint64_t limit = half.size() * (has_room ? 3 : 1.5);
        platform::set_drive(
            {u'E', platform::DriveKind::kFixed, false, false, u"", drive.path(), limit});
        ASSERT_TRUE(fs_mak_dir((folder + u" (unfinished)").c_str()));
        ASSERT_TRUE(fs_replace_file(file.c_str(), half.data(), half.size()));
        EXPECT_EQ(prepare_backup(job, u"").result, Preparation::kReady);
        EXPECT_EQ(fs_is_exist(file.c_str()), has_room);
        platform::detach_drive(u'E');
    }
}

}  // namespace
}  // namespace zn
