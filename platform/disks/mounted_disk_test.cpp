// Drives on disks of their own, which are small, full, and not always there.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sched.h>
#include <stdlib.h>
#include <sys/mount.h>
#include <unistd.h>

#include <fstream>

#include "platform/disks/drives.h"
#include "platform/disks/home.h"
#include "platform/disks/room/kept_room.h"
#include "platform/disks/whole_drive.h"
#include "platform/files/file.h"
#include "platform/files/root.h"
#include "platform/shell/user_folders.h"
#include "platform/testing/eventually.h"
#include "platform/testing/test_aid.h"

namespace platform {
namespace {

constexpr uint32_t kNewFile = kFileRead | kFileWrite | kFileCreateAlways;

bool run(const std::string& command) { return system((command + " 2>/dev/null").c_str()) == 0; }

// True when the drive comes or goes as expected. Programs look for disks now and then.
bool wait_for_drive(char16_t letter, bool there) {
    return zntest::eventually([&] { return !find_drive(letter) != there; });
}

// Mounts are this program's own, and end with it.
const zntest::Part disk_user("uses a disk", [](zntest::Channel& parent) -> int {
    const std::string folder = zntest::part_arguments()[0] + "/my disk";
    const std::string image = folder + ".image";
    const std::string mount_disk = "mount -o loop '" + image + "' '" + folder + "'";
    const bool mounted = unshare(CLONE_NEWNS) == 0 &&
                         mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                         run("mkdir '" + folder + "'") && run("truncate -s 8M '" + image + "'") &&
                         run("mkfs.ext4 -q '" + image + "'") && run(mount_disk);
    parent.say(mounted ? "mounted" : "may not mount");
    if (!mounted) return 0;

    EXPECT_TRUE(set_drive({u'K', DriveKind::kFixed, false, true, u"", folder, 0}));
    const uint64_t room = drive_space(u'K')->free;
    {
        const auto file = File::open(u"K:\\a", kNewFile);
        EXPECT_EQ(file->write_at(0, "kept", 4), 4u);
        EXPECT_FALSE(file->resize(100'000'000));
        EXPECT_EQ(file->size(), 4);
        EXPECT_GT(drive_space(u'K')->free, room / 2) << "the file has taken the rest of the disk";
        const std::string large(9'000'000, 'x');
        const size_t written = file->write_at(0, large.data(), large.size());
        EXPECT_GT(written, room / 2);
        EXPECT_EQ(file->size(), static_cast<int64_t>(written));
    }

    // A drive may also be a folder on the disk. While the disk is not mounted, the disk under it
    // may have a folder with the same path.
    const auto name_folder = [&](const std::string& name) {
        set_drive({u'L', DriveKind::kFixed, false, false, u"", folder + name, 0});
    };
    name_folder("/recordings");
    EXPECT_TRUE(run("mkdir '" + folder + "/recordings'"));
    EXPECT_FALSE(is_home(u'L')) << "nobody has recorded there yet";
    remember_home(u'L');
    EXPECT_TRUE(is_home(u'L'));
    EXPECT_TRUE(run("rmdir '" + folder + "/recordings'"));
    EXPECT_TRUE(is_home(u'L')) << "somebody has deleted the folder";

    // An owner who moves the root folder to another PC may put it on a disk of its own there.
    const std::string root = "'" + root_folder() + "'";
    EXPECT_TRUE(set_drive({u'N', DriveKind::kFixed, false, false, u"", root_folder() + "/n", 0}));
    remember_home(u'N');
    EXPECT_TRUE(run("mount --bind " + root + " " + root));
    EXPECT_TRUE(is_home(u'N'));
    EXPECT_TRUE(run("umount " + root));
    EXPECT_TRUE(detach_drive(u'N'));

    // While the disk is not mounted, nothing is written to the disk that its mount point lies on.
    EXPECT_TRUE(run("umount '" + folder + "'"));
    EXPECT_FALSE(is_home(u'L')) << "the folder is gone with its disk";
    EXPECT_TRUE(run("mkdir '" + folder + "/recordings'"));
    EXPECT_FALSE(is_home(u'L'));
    // When the owner gives the drive another folder, it is enough that this folder exists.
    name_folder("/..");
    EXPECT_TRUE(is_home(u'L')) << "its owner wants it there";
    EXPECT_TRUE(detach_drive(u'L'));
    EXPECT_TRUE(wait_for_drive(u'K', false));
    EXPECT_FALSE(File::open(u"K:\\b", kNewFile));
    EXPECT_FALSE(format_drive(u'K', u"", [](int) {}));
    EXPECT_TRUE(run(mount_disk));
    EXPECT_TRUE(wait_for_drive(u'K', true));
    EXPECT_TRUE(File::open(u"K:\\a", kFileRead));
    EXPECT_TRUE(format_drive(u'K', u"ZNB", [](int) {}));
    EXPECT_FALSE(File::open(u"K:\\a", kFileRead));

    // A drive that is listed as "mounted" is also there when its folder is only a link to the mount
    // point.
    for (const std::string& target : {folder, folder + '/', std::string("my disk")}) {
        EXPECT_TRUE(run("ln -sfn '" + target + "' '" + folder + " link'"));
        EXPECT_TRUE(set_drive({.letter = u'M',
                               .kind = DriveKind::kFixed,
                               .usb = false,
                               .formattable = false,
                               .label = u"",
                               .folder = folder + " link",
                               .limit = 0,
                               .mounted = true}));
        EXPECT_TRUE(find_drive(u'M')) << target;
        detach_drive(u'M');
    }

    // A stick that was taken off is back when it is plugged in again.
    Drive stick = *find_drive(u'K');
    stick.usb = true;
    EXPECT_TRUE(set_drive(stick));
    EXPECT_TRUE(eject_drive(u'K'));
    EXPECT_TRUE(wait_for_drive(u'K', false));
    EXPECT_FALSE(run("umount '" + folder + "'")) << "it is still mounted";
    EXPECT_TRUE(run(mount_disk));
    EXPECT_TRUE(wait_for_drive(u'K', true));
    // When a user may not unmount the stick, eject_drive() only marks its drive as "off", as
    // detach_drive() does here. That drive is back, too, when the stick is plugged in again.
    EXPECT_TRUE(detach_drive(u'K'));
    EXPECT_TRUE(run("umount '" + folder + "'"));
    const std::string table = " '" + root_folder() + "/drives'";
    EXPECT_TRUE(run(R"(sed -i '/^K:/s/ off$/ off label="my office"/')" + table));
    const std::string is_off = "grep -q '^K.* off '" + table;
    for (int i = 0; i < 6000 && run(is_off); ++i) EXPECT_FALSE(find_drive(u'K'));
    EXPECT_TRUE(run(mount_disk));
    EXPECT_TRUE(wait_for_drive(u'K', true));
    EXPECT_EQ(find_drive(u'K')->label, u"my office");
    EXPECT_TRUE(detach_drive(u'K'));

    // One drive is for all sticks. It is gone while no stick is mounted, because its folder itself
    // lies on the system's disk.
    const std::string sticks = sticks_folder();
    EXPECT_TRUE(
        run("mount -t tmpfs none /media && mkdir -p " + sticks + "/ONE " + sticks + "/TWO"));
    EXPECT_TRUE(set_drive({u'U', DriveKind::kRemovable, false, false, u"Sticks", sticks, 0}));
    EXPECT_FALSE(find_drive(u'U'));
    // The desktop mounts other disks there, too.
    const std::string data = sticks + "/DATA";
    EXPECT_TRUE(run("mkdir " + data + " && mount -t tmpfs none " + data));
    EXPECT_TRUE(set_drive({u'V', DriveKind::kFixed, false, false, u"", data + "/recordings", 0}));
    EXPECT_FALSE(find_drive(u'U'));
    for (const std::string stick : {"/ONE", "/TWO"}) {
        EXPECT_TRUE(run("mount -t tmpfs -o size=1M none " + sticks + stick));
        EXPECT_TRUE(zntest::eventually([&] {
            const auto drive = find_drive(u'U');
            return drive && drive->place == sticks + stick;
        }));
    }
    EXPECT_EQ(drive_space(u'U')->total, 1u << 20);
    EXPECT_EQ(room_for_copies(sticks + "/ONE"), 1u << 20);
    EXPECT_EQ(room_for_copies(sticks), std::nullopt);
    // A stick that can only be read is still the one that came last. But a disc takes no copies.
    const std::string last = sticks + "/LAST", disc = folder + ".iso";
    EXPECT_TRUE(run("mkdir " + last + " && mount -t tmpfs -o ro none " + last));
    EXPECT_TRUE(set_drive({u'U', DriveKind::kRemovable, false, true, u"Sticks", sticks, 0}));
    EXPECT_EQ(find_drive(u'U')->place, last);
    EXPECT_TRUE(run("umount " + last));
    EXPECT_TRUE(run("xorrisofs -quiet -o '" + disc + "' " + last));
    if (run("mount '" + disc + "' " + last)) {  // some systems know no discs
        EXPECT_TRUE(set_drive({u'U', DriveKind::kRemovable, false, true, u"Sticks", sticks, 0}));
        EXPECT_EQ(find_drive(u'U')->place, sticks + "/TWO");
        EXPECT_TRUE(run("umount " + last));
    }
    // A stick with a letter of its own can't be formatted by the letter of all sticks.
    EXPECT_TRUE(set_drive({u'W', DriveKind::kRemovable, false, false, u"", sticks + "/TWO", 0}));
    EXPECT_TRUE(run("touch " + sticks + "/TWO/copy"));
    EXPECT_FALSE(format_drive(u'U', u"", [](int) {}));
    EXPECT_TRUE(File::open(u"W:\\copy", kFileRead));
    EXPECT_TRUE(detach_drive(u'W'));
    EXPECT_TRUE(eject_drive(u'U'));
    EXPECT_TRUE(zntest::eventually([&] { return find_drive(u'U')->place == sticks + "/ONE"; }));
    // A drive may also be a folder on a stick, and comes and goes with it.
    const std::string copies = sticks + "/ONE/copies";
    EXPECT_TRUE(run("mkdir " + copies));
    EXPECT_TRUE(set_drive({u'W', DriveKind::kRemovable, true, false, u"", copies, 0}));
    EXPECT_TRUE(eject_drive(u'W'));
    EXPECT_TRUE(wait_for_drive(u'U', false));
    EXPECT_TRUE(run("mount -t tmpfs none " + sticks + "/ONE && mkdir " + copies));
    EXPECT_TRUE(drive_space(u'W'));
    EXPECT_TRUE(eject_drive(u'W'));

    // A network folder whose server says nothing, until its line breaks.
    const int server = open("/dev/fuse", O_RDWR | O_CLOEXEC);
    const std::string options =
        "fd=" + std::to_string(server) + ",rootmode=40000,user_id=0,group_id=0";
    if (mount("nas", data.c_str(), "fuse", 0, options.c_str()) == 0) {
        EXPECT_TRUE(set_drive({u'N', DriveKind::kRemovable, false, false, u"", data, 0}));
        EXPECT_TRUE(find_drive(u'N'));
        leave_drives_that_hang();
        EXPECT_FALSE(find_drive(u'N'));
        close(server);
        EXPECT_TRUE(wait_for_drive(u'N', true));
    }
    return testing::Test::HasFailure();
});

TEST(MountedDisk, FillsUpAndComesAndGoes) {
    const zntest::TempFolder folder;
    zntest::Process user("uses a disk", {folder.path()});
    if (user.hear() != "mounted") GTEST_SKIP() << "needs the right to mount a disk";
    EXPECT_EQ(user.wait(), 0);
}

}  // namespace
}  // namespace platform
