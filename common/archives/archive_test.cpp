#include "common/archives/archive.h"

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstring>
#include <numeric>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/testing/test_aid.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr char16_t kSource[] = u"C:\\source", kTarget[] = u"C:\\target";
constexpr char16_t kZip[] = u"C:\\a.zip", kTar[] = u"C:\\a.tar";

class ArchiveTest : public testing::Test {
 protected:
    ArchiveTest() {
        fs_del_dir(kSource);
        fs_del_dir(kTarget);
    }

    static void write(const std::u16string& path, const std::string& text) {
        fs_mak_dir(platform::folder_of(path).c_str());
        ASSERT_TRUE(fs_replace_file(path.c_str(), text.data(), text.size()));
    }
    static std::string read(const std::u16string& path) {
        FileIO file;
        if (!file.Open(path.c_str(), kFileRead)) return "(none)";
        std::string text(file.GetFileSize32(), 0);
        file.Read(text.data(), text.size());
        return text;
    }

    // A tar member: its header and its data.
    static std::string member(const std::string& name, const std::string& data, char type = '0',
                              int mode = 0644, const std::string& folder = "") {
        std::string header(512, 0);
        const auto put = [&](size_t at, const std::string& text) {
            text.copy(&header[at], text.size());
        };
        put(0, name);
        put(100, platform::format("%07o", mode));
        put(124, platform::format("%011o", data.size()));
        put(148, "        ");
        put(156, std::string(1, type));
        if (!folder.empty()) put(257, "ustar"), put(345, folder);
        const int sum = std::accumulate(header.begin(), header.end(), 0);
        put(148, platform::format("%06o", sum) + std::string(1, 0));
        return header + data + std::string((512 - data.size() % 512) % 512, 0);
    }
    static int unpack(const std::string& tar) {
        write(kTar, tar);
        return TarComprs().Decompress(kTar, kTarget);
    }
    const std::string end_ = std::string(1024, 0);
};

TEST_F(ArchiveTest, ZipGivesBackWhatItPacked) {
    const std::string large(300'000, 'x');
    write(u"C:\\source\\a.txt", "a");
    write(u"C:\\source\\empty", "");
    const std::u16string longest(250, u'n');
    write(u"C:\\source\\" + longest, "n");
    write(u"C:\\source\\sub\\deep\\gr\u00F6\u00DFe.bin", large);
    write(u"C:\\source\\.hidden", "h");
    ASSERT_EQ(ZipComprs().Compress(kZip, kSource), kArchiveDone);
    EXPECT_LT(read(kZip).size(), 3000u);
    write(u"C:\\target\\a.txt", "older and longer");
    ASSERT_EQ(ZipComprs().Decompress(kZip, kTarget), kArchiveDone);
    EXPECT_EQ(read(u"C:\\target\\a.txt"), "a");
    EXPECT_EQ(read(u"C:\\target\\empty"), "");
    EXPECT_EQ(read(u"C:\\target\\" + longest), "n");
    EXPECT_EQ(read(u"C:\\target\\sub\\deep\\gr\u00F6\u00DFe.bin"), large);
    EXPECT_EQ(read(u"C:\\target\\.hidden"), "(none)");
}

TEST_F(ArchiveTest, ADamagedPackageIsRefusedAndLeavesTheOldFile) {
    std::string random(50'000, 0);
    for (size_t i = 0; i < random.size(); ++i) random[i] = static_cast<char>(i * i >> 7);
    write(u"C:\\source\\setup", random);
    ZipComprs stored;
    stored.SetComprsLevel(0);
    ASSERT_EQ(stored.Compress(kZip, kSource), kArchiveDone);
    write(u"C:\\target\\setup", "old");
    const std::string good = read(kZip);
    const size_t listed = good.rfind("PK\1\2");  // the list at the end repeats the file's header
    const struct {
        const char* what;
        size_t at, again;
        char bits;
    } damages[] = {{"data", 20'000, 0, 1},
                   {"ends early", 24, listed + 26, 1},
                   {"bzip2", 8, listed + 10, 8 ^ 12}};
    for (const auto& [what, at, again, bits] : damages) {
        std::string package = good;
        package[at] ^= bits;
        if (again) package[again] ^= bits;
        write(kZip, package);
        EXPECT_EQ(ZipComprs().Decompress(kZip, kTarget), kArchiveFailed) << what;
        EXPECT_EQ(read(u"C:\\target\\setup"), "old") << what;
    }
    EXPECT_EQ(platform::names_in(platform::find_path(kTarget)).size(), 1u);

    EXPECT_EQ(ZipComprs().Decompress(u"C:\\none.zip", kTarget), kArchiveMissing);
    write(kZip, "no archive");
    EXPECT_EQ(ZipComprs().Decompress(kZip, kTarget), kArchiveNotOpened);
}

// While a program is being replaced, the old or the new one can be started at every moment.
TEST_F(ArchiveTest, AKilledUnpackingLeavesTheOldFileOrTheNew) {
    write(u"C:\\source\\program", "program");
    ASSERT_EQ(ZipComprs().Compress(kZip, kSource), kArchiveDone);
    ASSERT_EQ(ZipComprs().Decompress(kZip, kTarget), kArchiveDone);
    for (int round = 0; round < 20; ++round) {
        zntest::Process upgrade("upgrades");
        ASSERT_EQ(upgrade.hear(), "unpacked");
        ASSERT_EQ(ZipComprs().Decompress(kZip, kTarget), kArchiveDone) << "beside the other";
        usleep(round * 97 % 1000);
        upgrade.kill();
        ASSERT_EQ(read(u"C:\\target\\program"), "program");
    }
}

const zntest::Part upgrades("upgrades", [](zntest::Channel& parent) {
    for (bool first = true;; first = false) {
        if (ZipComprs().Decompress(kZip, kTarget) != kArchiveDone) return 1;
        if (first) parent.say("unpacked");
    }
});

TEST_F(ArchiveTest, NothingLandsOutsideTheFolder) {
    write(u"C:\\x", "mine");
    write(u"C:\\source\\a", "a");
    const char16_t* files[] = {u"C:\\source\\..\\x", u"C:\\source\\a", u"C:\\x"};
    ASSERT_EQ(ZipComprs().Compress(kZip, files, 3, kSource), kArchiveDone);
    write(u"C:\\x", "still mine");
    EXPECT_EQ(ZipComprs().Decompress(kZip, kTarget), kArchiveDone);
    EXPECT_EQ(read(u"C:\\x"), "still mine");
    EXPECT_EQ(read(u"C:\\target\\a"), "a");

    EXPECT_EQ(unpack(member("../x", "evil") + member("a/../../x", "evil") + member("C:/x", "evil") +
                     member("..\\x", "evil") + member("/etc/x", "etc") + end_),
              kArchiveDone);
    EXPECT_EQ(read(u"C:\\x"), "still mine");
    EXPECT_EQ(read(u"C:\\target\\etc\\x"), "etc");

    // Links that are already in the folder don't lead out either.
    const std::string target = platform::find_path(kTarget);
    ASSERT_EQ(symlink("../x", (target + "/file").c_str()), 0);
    ASSERT_EQ(symlink("..", (target + "/folder").c_str()), 0);
    EXPECT_EQ(unpack(member("file", "new") + end_), kArchiveDone);
    EXPECT_EQ(unpack(member("folder/x", "evil") + end_), kArchiveFailed);
    EXPECT_EQ(read(u"C:\\target\\file"), "new");
    EXPECT_EQ(read(u"C:\\x"), "still mine");
}

TEST_F(ArchiveTest, TarMembersByType) {
    EXPECT_EQ(unpack(member("sub", "", '5') + member("sub", "", '5') +
                     member("sub/run", "r", '0', 04755) + member("link", "", '2') +
                     member("folder/", "") + end_),
              kArchiveDone);
    struct stat info;
    ASSERT_EQ(stat((platform::find_path(kTarget) + "/sub/run").c_str(), &info), 0);
    EXPECT_EQ(info.st_mode & 07777, 0700u);
    EXPECT_TRUE(fs_is_dir(u"C:\\target\\folder"));
    EXPECT_EQ(read(u"C:\\target\\link"), "(none)");

    EXPECT_EQ(unpack(member("far", "f", '0', 0644, "in/a/folder") + end_), kArchiveDone);
    EXPECT_EQ(read(u"C:\\target\\in\\a\\folder\\far"), "f");
    EXPECT_EQ(unpack(member("12:00", "") + end_), kArchiveFailed);

    write(u"C:\\target\\a", "old");
    EXPECT_EQ(unpack(member("a", "", '1') + end_), kArchiveDone);
    EXPECT_EQ(read(u"C:\\target\\a"), "old");
    EXPECT_EQ(unpack(member("a", "", 'L') + end_), kArchiveFailed);
    EXPECT_EQ(unpack(member("b", "b")), kArchiveFailed);  // no block of zeros at the end
    EXPECT_EQ(read(u"C:\\target\\b"), "b");
    EXPECT_EQ(unpack(member("a", std::string(2000, 'x')).substr(0, 1500)), kArchiveFailed);
    EXPECT_EQ(read(u"C:\\target\\a"), "old");
    std::string damaged = member("c", "c") + member("d", "d") + end_;
    damaged[3] ^= 1;
    EXPECT_EQ(unpack(damaged), kArchiveFailed);
    EXPECT_EQ(read(u"C:\\target\\d"), "d");
}

}  // namespace
}  // namespace zn
