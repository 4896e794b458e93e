#include "upgrade/server/package_file.h"

#include <gtest/gtest.h>
#include <sched.h>
#include <sys/mount.h>

#include <filesystem>

#include "platform/disks/drives.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

// Receives packages on a disk in memory, which disappears with this process.
const zntest::Part receiver("gets packages", [](zntest::Channel& parent) -> int {
    const std::string folder = zntest::part_arguments()[0];
    const bool mounted = unshare(CLONE_NEWNS) == 0 &&
                         mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                         mount("tmpfs", folder.c_str(), "tmpfs", 0, "size=500m") == 0;
    parent.say(mounted ? "mounted" : "may not mount");
    if (!mounted) return 0;
    platform::set_drive({u'K', platform::DriveKind::kFixed, false, false, u"", folder, 0});
    const auto taken = [&, free = std::filesystem::space(folder).free] {
        return free - std::filesystem::space(folder).free;
    };

    PackageRoom room;
    for (const uint32_t size : {kLargestPackage, 1u << 20, kLargestPackage / 2}) {
        PackageFile package(u"K:\\a", size, room);
        EXPECT_TRUE(package.is_open());
        EXPECT_TRUE(package.write(std::vector<uint8_t>(1 << 20)));
        EXPECT_LE(taken(), kLargestPackage + (1u << 20));
    }
    // The room stays taken, so that a recorder on the same disk deletes old recordings for it only
    // once.
    EXPECT_GE(taken(), kLargestPackage);
    EXPECT_FALSE(PackageFile(u"K:\\a", 450 << 20, room).is_open()) << "a little is always left";
    return testing::Test::HasFailure();
});

TEST(PackageFile, BadPackagesTakeTheRoomOfOne) {
    const zntest::TempFolder folder;
    zntest::Process program("gets packages", {folder.path()}, folder.path() + "/pc");
    if (program.hear() != "mounted") GTEST_SKIP() << "only root may mount";
    EXPECT_EQ(program.wait(), 0);
}

}  // namespace
}  // namespace zn
