#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "common/disks/drive_format.h"
#include "common/disks/usb_drive.h"
#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "platform/files/root.h"
#include "platform/testing/eventually.h"
#include "platform/testing/test_aid.h"
#include "platform/windows/test_window.h"

namespace zn {
namespace {

using platform::DriveKind;

constexpr uint32_t kDone = 0x500;

// Formats the drive, waits for the message at the end, and returns the letter in it.
platform::Param format(uint32_t letter) {
    platform::Param done = 0;
    platform::TestWindow window([&](uint32_t message, platform::Param letter, platform::Param) {
        if (message == kDone) {
            done = letter;
            platform::post_quit_message(0);
        }
        return 0;
    });
    StgFormat format;
    EXPECT_TRUE(format.FormatDrive(window.window, kDone, letter, 0, 0));
    platform::run_loop();
    return done;
}

TEST(DriveFormat, EmptiesOnlyADriveThatMayBe) {
    zntest::TempFolder folder;
    platform::Drive drive{u'F', DriveKind::kFixed, false, false, u"Old", folder.path(), 100'000};
    ASSERT_TRUE(platform::set_drive(drive));
    ASSERT_TRUE(fs_mak_dir(u"F:\\a\\b"));
    std::filesystem::create_symlink("/etc", folder.path() + "/a/link");
    FileIO held;
    ASSERT_TRUE(held.Open(u"F:\\a\\b\\held", kFileWrite | kFileCreateNew));
    EXPECT_TRUE(held.SetFileSize32(50'000));

    EXPECT_EQ(format('F'), 'F');
    EXPECT_FALSE(StgFormat::IsComplete());
    EXPECT_TRUE(fs_is_exist(u"F:\\a\\b\\held"));

    drive.formattable = true;
    ASSERT_TRUE(platform::set_drive(drive));
    EXPECT_EQ(format('F'), 'F');
    EXPECT_TRUE(StgFormat::IsComplete());
    EXPECT_EQ(StgFormat::GetPercent(), 100);
    EXPECT_TRUE(fs_is_dir_empty(u"F:\\"));
    EXPECT_TRUE(zntest::eventually([] { return platform::drive_space(u'F')->free == 100'000u; }));
    EXPECT_EQ(platform::find_drive(u'F')->label, u"ZNB");
    EXPECT_TRUE(std::filesystem::exists("/etc/passwd"));

    EXPECT_EQ(format('C'), 'C');
    EXPECT_FALSE(StgFormat::IsComplete()) << "the failure, not the success before";

    drive.folder = folder.path() + "/programs";
    std::filesystem::create_symlink(platform::root_folder() + "/c", drive.folder);
    ASSERT_TRUE(platform::set_drive(drive));
    EXPECT_EQ(format('F'), 'F');
    EXPECT_FALSE(StgFormat::IsComplete());
    EXPECT_TRUE(fs_is_dir(u"C:\\zorvane\\setup"));
    platform::detach_drive(u'F');
}

// Formats F:, whose folder holds that of G:. The files of G: must stay, even when the folder of F:
// is given as a link.
TEST(DriveFormat, SparesADriveInItsFolderThatWasTakenOff) {
    const zntest::TempFolder folder;
    const std::string real = folder.path() + "/real", link = folder.path() + "/link";
    std::filesystem::create_directories(real + "/copies/g");
    std::filesystem::create_symlink(real, link);
    const std::string inner = real + "/copies/g";
    ASSERT_TRUE(platform::set_drive({u'G', DriveKind::kRemovable, true, false, u"", inner, 0}));
    ASSERT_TRUE(fs_create_file(u"G:\\backup", "", 0));
    ASSERT_TRUE(platform::detach_drive(u'G'));
    for (const std::string& outer : {real, link}) {
        SCOPED_TRACE(outer);
        ASSERT_TRUE(platform::set_drive({u'F', DriveKind::kFixed, false, true, u"", outer, 0}));
        ASSERT_TRUE(fs_create_file(u"F:\\copies\\old", "", 0));
        EXPECT_EQ(format('F'), 'F');
        EXPECT_TRUE(StgFormat::IsComplete());
        EXPECT_FALSE(fs_is_exist(u"F:\\copies\\old"));
        EXPECT_TRUE(fs_is_exist(u"F:\\copies\\g\\backup"));
    }
    platform::detach_drive(u'F');
}

TEST(DriveFormat, RefusesWhereALinkLeadsToTheFilesOfAnotherDrive) {
    const zntest::TempFolder folder;
    const std::string path = folder.path();
    std::filesystem::create_directory(path + "/data");
    std::filesystem::create_symlink("data", path + "/g");
    ASSERT_TRUE(platform::set_drive({u'G', DriveKind::kFixed, false, false, u"", path + "/g", 0}));
    ASSERT_TRUE(platform::set_drive({u'F', DriveKind::kFixed, false, true, u"", path, 0}));
    ASSERT_TRUE(fs_create_file(u"G:\\recording", "", 0));
    EXPECT_EQ(format('F'), 'F');
    EXPECT_FALSE(StgFormat::IsComplete());
    EXPECT_TRUE(fs_is_exist(u"G:\\recording"));
    platform::detach_drive(u'F');
    platform::detach_drive(u'G');
}

TEST(DriveFormat, ChoosesClustersByTheSizeOfTheVolume) {
    struct Formatter : StgFormat {
        ThreadProc GetFormatProc() override {
            return [](void* argument) -> uint32_t {
                const std::unique_ptr<FormatRequest> request(static_cast<FormatRequest*>(argument));
                platform::post_message(request->window, kDone, request->cluster_size, 0);
                return 0;
            };
        }
    };
    constexpr uint64_t kGiB = uint64_t{1} << 30;
    const std::pair<uint64_t, platform::Param> kCases[] = {
        {20 * kGiB - 1, 4096}, {20 * kGiB, 16384}, {100 * kGiB - 1, 16384}, {100 * kGiB, 65536}};
    for (const auto& [size, cluster] : kCases) {
        platform::TestWindow window;
        Formatter formatter;
        EXPECT_TRUE(formatter.FormatDrive(window.window, kDone, 'F', 0, size));
        platform::MSG message{};
        while (platform::get_message(message) && message.message != kDone) {
        }
        EXPECT_EQ(message.wParam, cluster);
    }
}

TEST(UsbDrive, IsRemovedWhenNobodyUsesIt) {
    zntest::TempFolder folder;
    platform::Drive drive{u'A', DriveKind::kRemovable, true, false, u"", folder.path(), 0};
    ASSERT_TRUE(platform::set_drive(drive));
    EXPECT_TRUE(IsUsbDrive(u'a'));
    EXPECT_FALSE(IsExistUsbDrive());
    EXPECT_TRUE(platform::detach_drive(u'A'));
    drive.letter = u'E';
    ASSERT_TRUE(platform::set_drive(drive));
    EXPECT_TRUE(IsExistUsbDrive());

    FileIO file;
    ASSERT_TRUE(file.Open(u"E:\\a", kFileWrite | kFileCreateNew | kFileShareRead));
    EXPECT_FALSE(RemoveUsbDrive(u'E'));
    file.Close();
    EXPECT_TRUE(RemoveUsbDrive(u'e'));
    EXPECT_FALSE(IsUsbDrive(u'E'));
    for (const char16_t other : {u'E', u'C', u'1'}) EXPECT_FALSE(RemoveUsbDrive(other));
}

}  // namespace
}  // namespace zn
