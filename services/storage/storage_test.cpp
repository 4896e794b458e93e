#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <random>
#include <sstream>

#include "common/files/fs.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/programs/device_library.h"
#include "platform/testing/test_aid.h"
#include "platform/text/format.h"
#include "services/storage/stg_device.h"

namespace zn {
namespace {

using platform::DriveKind;

class Storage : public testing::Test {
 protected:
    ~Storage() override {
        for (const char16_t letter : letters_) platform::detach_drive(letter);
    }

    void attach(char16_t letter, DriveKind kind, bool usb = false, uint64_t limit = 0) {
        platform::make_folders(folder(letter));
        ASSERT_TRUE(
            platform::set_drive({letter, kind, usb, false, u"Label", folder(letter), limit}));
        letters_ += letter;
    }
    std::string folder(char16_t letter) const { return drives_.path() + '/' + char(letter); }

    static void put(const std::u16string& path, const std::string& content) {
        fs_mak_dir(platform::folder_of(path).c_str());
        std::ofstream(platform::find_path(path), std::ios::binary) << content;
    }

    const zntest::TempFolder drives_;
    std::u16string letters_;
};

std::string listed(const StgDevice& list) {
    std::string text;
    for (const tagDeviceInfo& device : list.devices()) {
        text += platform::format("%ls %x %d; ", device.name, device.type, device.recorder);
    }
    return text;
}

TEST_F(Storage, ListsDrivesAndMasksThoseToHide) {
    attach('D', DriveKind::kFixed);
    put(u"D:\\ZNB\\dbschema.dat", "");
    char16_t first[4] = u"-";
    EXPECT_EQ(StgDevice::GetDriveMask(1, 1, 1, 1, 1, first), 0xFFFFFFFF);
    EXPECT_EQ(first[0], '-');

    attach('A', DriveKind::kRemovable, true);
    attach('E', DriveKind::kDisc, true, 700 << 20);
    attach('F', DriveKind::kDisc);
    attach('G', DriveKind::kFixed, true);
    attach('H', DriveKind::kRemovable);
    attach('N', DriveKind::kNetwork);
    EXPECT_EQ(~StgDevice::GetDriveMask(1, 1, 1, 1, 1, first), 0b1100'0000u);
    EXPECT_EQ(std::u16string(first), u"G:\\");
    EXPECT_EQ(~StgDevice::GetDriveMask(0, 0, 0, 0, 1, nullptr), 0b1111'1101u);

    const std::string fixed =
        "[C:\\]-System 4 0; [D:\\]-Label 4 0; [E:\\]-Disc image file 10 0; "
        "[F:\\]-Disc image file 20 1; ";
    StgDevice list;
    EXPECT_EQ(list.FindDevice(), 6);
    EXPECT_EQ(listed(list), fixed + "[G:\\]-Label 2 0; [H:\\]-Label 2 0; ");
    EXPECT_TRUE(list.IsInsertedWritableMedia(1));
    EXPECT_FALSE(list.EjectDevice(2));

    platform::detach_drive('G');
    attach('I', DriveKind::kRemovable, true);
    list.FindRemovableDevice();
    EXPECT_EQ(listed(list), fixed + "[H:\\]-Label 2 0; [I:\\]-Label 2 0; ");

    attach('J', DriveKind::kFixed);
    list.FindRemovableDevice();
    EXPECT_THAT(listed(list), testing::HasSubstr("[J:\\]-Label 4 0; "));
}

class Burning : public Storage {
 protected:
    static constexpr int64_t kCapacity = 16 << 20;

    Burning() {
        attach('E', DriveKind::kDisc, false, kCapacity);
        burner_.FindDevices();
        burner_.SetRootPath("C:\\CD-TEMP\\AVI");
        burner_.SetBurningDirectory("C:\\CD-TEMP\\AVI\\job");
    }

    static std::string noise(size_t size) {
        std::mt19937 random(size);
        std::string bytes(size, 0);
        for (char& byte : bytes) byte = random();
        return bytes;
    }
    int outcome() {
        while (burner_.GetStarburnSts() < kBurnFinished) usleep(1000);
        EXPECT_FALSE(fs_is_exist(u"C:\\CD-TEMP\\AVI\\job"));
        return burner_.GetStarburnSts();
    }
    int burn() { return burner_.OnStart() == 0 ? outcome() : -1; }

    // The files of the disc by their names, as another program reads them.
    std::map<std::string, std::string> read_disc() {
        const zntest::TempFolder out;
        const std::string command = platform::format(
            "LC_ALL=C.UTF-8 xorriso -osirrox on -indev '%s/disc.iso' -extract / '%s' "
            "2>/dev/null && chmod -R u+w '%s'",
            folder('E'), out.path(), out.path());
        EXPECT_EQ(system(command.c_str()), 0);
        std::map<std::string, std::string> files;
        for (const auto& file : std::filesystem::recursive_directory_iterator(out.path())) {
            if (!file.is_regular_file()) continue;
            std::ostringstream content;
            content << std::ifstream(file.path(), std::ios::binary).rdbuf();
            files[file.path().string().substr(out.path().size())] = content.str();
        }
        return files;
    }

    StarBurnHandler burner_;
};

TEST_F(Burning, ADiscTakesOneBackupAfterAnother) {
    const std::string first = noise(1'000'001), second = noise(5000);
    put(u"C:\\CD-TEMP\\AVI\\job\\정문 camera 1.avi", first);
    ASSERT_EQ(burn(), kBurnFinished);
    EXPECT_EQ(burner_.GetLastWriteProgress(), 100);
    EXPECT_LT(burner_.GetFreeLBs(0), kCapacity - std::ssize(first));

    put(u"C:\\CD-TEMP\\AVI\\job\\정문 camera 1.avi", second);
    ASSERT_EQ(burn(), kBurnFinished);
    const auto files = read_disc();
    ASSERT_EQ(files.size(), 2u);
    EXPECT_TRUE(files.at("/job/정문 camera 1.avi") == first);
    EXPECT_TRUE(files.rbegin()->first.starts_with("/job/정문 camera 1_"));
    EXPECT_TRUE(files.rbegin()->second == second);

    const int64_t free = burner_.GetFreeLBs(0);
    put(u"C:\\CD-TEMP\\AVI\\job\\too large", std::string(free, 'x'));
    EXPECT_EQ(burn(), kBurnFailed);
    EXPECT_TRUE(read_disc() == files);

    ASSERT_TRUE(burner_.IsErasableMedia(0) && burner_.OnErase(0, 1));
    EXPECT_GT(burner_.GetFreeLBs(0), free);
}

TEST_F(Burning, DatabasesOfTheSameTimesLieBesideEachOther) {
    for (const std::string recorder : {"one", "two"}) {
        put(u"C:\\CD-TEMP\\AVI\\job\\dbschema.dat", recorder);
        put(u"C:\\CD-TEMP\\AVI\\job\\01\\pictures", recorder);
        ASSERT_EQ(burn(), kBurnFinished);
    }
    const auto files = read_disc();
    ASSERT_EQ(files.size(), 4u);
    EXPECT_EQ(files.at("/job/dbschema.dat") + files.at("/job/01/pictures"), "oneone");
    EXPECT_THAT(files.rbegin()->first, testing::EndsWith("/dbschema.dat"));
    EXPECT_EQ(files.rbegin()->second, "two");
}

// Calls the device library's disc recorder directly, because it reports its progress in the midst
// of the burn, where the test can interfere. A test that polls StarBurnHandler's status may come
// too late.
TEST_F(Burning, ACancelOrAFileThatShrinksLeavesTheDiscBlank) {
    const auto recorders = reinterpret_cast<decltype(&platform::zn_disc_recorders)>(
        platform::device_function("zndiscs", "zn_disc_recorders"))();
    for (const bool cancel : {true, false}) {
        put(u"C:\\job\\clip", std::string(8 << 20, 'x'));
        std::atomic<bool> cancelled = false;
        const auto interfere = [&](platform::BurnJob::Stage, int) {
            cancelled = cancel;
            if (!cancel) put(u"C:\\job\\clip", "short");
        };
        EXPECT_FALSE(recorders->burn(*platform::find_drive('E'), {platform::find_path(u"C:\\job"),
                                                                  "A", interfere, &cancelled}));
        EXPECT_TRUE(recorders->disc(*platform::find_drive('E'))->blank);
    }
}

TEST_F(Burning, NothingButTheStagingFolderIsEverDeleted) {
    put(u"C:\\keep\\me", "");
    for (const char* path : {"", "\\", ".", "C:", "C:\\", "C:\\keep\\..", "setup"}) {
        burner_.SetRootPath(path);
        burner_.SetBurningDirectory(path);
        EXPECT_EQ(burn(), kBurnFailed) << path;
    }
    EXPECT_TRUE(fs_is_exist(u"C:\\keep\\me") && fs_is_exist(u"C:\\zorvane\\setup"));
    burner_.SetCurrDevice(1);
    EXPECT_EQ(burner_.OnStart(), -1);
}

}  // namespace
}  // namespace zn
