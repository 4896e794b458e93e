#include "programs/backup/running/target.h"

#include <gtest/gtest.h>

#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "platform/testing/test_aid.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

TEST(Target, WhatAnInterruptedTryHasLeftGoesOnlyForACopyThatHasItAll) {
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
        double room;  // in halves, with the one that is there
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

}  // namespace
}  // namespace zn
