#include "common/files/fs.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>

#include "common/files/file_io.h"
#include "platform/disks/drives.h"
#include "platform/files/paths.h"
#include "platform/testing/eventually.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

using Text = std::u16string;

std::string native(const Text& path) { return platform::native_path(path); }

void make_file(const Text& path, const std::string& text = "x") {
    std::ofstream(native(path)) << text;
}

std::string text_of(const Text& path) {
    std::ifstream file(native(path));
    return {std::istreambuf_iterator<char>(file), {}};
}

// Runs an operation that changes a path in place, and returns the changed path.
template <class... Args>
Text changed(void (*operation)(char16_t*, Args...), const Text& path, Args... args) {
    char16_t buffer[kPathSize] = {};
    path.copy(buffer, kPathSize - 1);
    operation(buffer, args...);
    return buffer;
}

TEST(Fs, ChangesThePartsOfAPath) {
    const Text kFile = u"C:\\a\\b\\c.txt";
    EXPECT_EQ(changed(fs_chg_fn, kFile, u"d.e"), u"C:\\a\\b\\d.e");
    EXPECT_EQ(changed(fs_add_fn, u"C:\\a", u"d"), u"C:\\a\\d");
    EXPECT_EQ(changed(fs_del_fn, kFile), u"C:\\a\\b");
    EXPECT_EQ(changed(fs_del_fn, u"C:\\a"), u"C:\\");
    EXPECT_EQ(changed(fs_chg_ext, kFile, u"dat"), u"C:\\a\\b\\c.dat");
    EXPECT_EQ(changed(fs_del_ext, kFile), u"C:\\a\\b\\c");
    EXPECT_EQ(changed(fs_chg_dir_up, kFile), u"C:\\a\\c.txt");
    EXPECT_EQ(changed(fs_chg_dir_dn, u"C:\\a\\c.txt", u"b"), kFile);
    EXPECT_EQ(changed(fs_fn_to_dir, u"C:\\a"), u"C:\\a\\");
    EXPECT_EQ(changed(fs_fn_to_dir, u""), u"");
    EXPECT_EQ(changed(fs_fn_to_dir, Text(kPathSize - 1, u'a')), Text(kPathSize - 1, u'a'));

    const Text kSlashes[][2] = {
        {u"C:\\", u"C:\\"}, {u"\\", u"\\"}, {u"C:\\a\\", u"C:\\a"}, {u"C:\\a", u"C:\\a"}};
    for (const auto& row : kSlashes) EXPECT_EQ(changed(fs_dir_to_fn, row[0]), row[1]);

    const Text kExtensions[][3] = {{u"a.", u".txt", u"a.txt"},
                                   {u"a", u"txt", u"a.txt"},
                                   {u"a", u".txt", u"a.txt"},
                                   {u"a", u"", u"a"}};
    for (const auto& row : kExtensions) {
        EXPECT_EQ(changed(fs_add_ext, row[0], row[1].c_str()), row[2]);
    }
}

TEST(Fs, SplitsAndMakesPaths) {
    const Text kCases[][5] = {{u"C:\\a\\b.c\\d.tar.gz", u"C:", u"\\a\\b.c", u"d.tar", u"gz"},
                              {u"C:\\d", u"C:", u"\\", u"d", u""},
                              {u"a\\.d", u"", u"a", u"", u"d"}};
    for (const auto& row : kCases) {
        char16_t drive[kPathSize], folder[kPathSize], name[kPathSize], extension[kPathSize],
            again[kPathSize];
        fs_path_split(row[0].c_str(), drive, folder, name, extension);
        EXPECT_EQ(drive, row[1]);
        EXPECT_EQ(folder, row[2]);
        EXPECT_EQ(name, row[3]);
        EXPECT_EQ(extension, row[4]);
        fs_path_make(again, drive, folder, name, extension);
        EXPECT_EQ(again, row[0]);
    }
}

TEST(Fs, MakesAndRemovesTrees) {
    const Text kTree = u"C:\\tree";
    EXPECT_TRUE(fs_mak_dir(u""));
    EXPECT_TRUE(fs_mak_dir((kTree + u"\\a\\b").c_str()));
    EXPECT_TRUE(fs_mak_dir((kTree + u"\\A").c_str()));
    EXPECT_FALSE(fs_mak_dir(u"Q:\\a"));
    make_file(kTree + u"\\one");
    make_file(kTree + u"\\a\\two");
    make_file(kTree + u"\\a\\b\\three");
    EXPECT_FALSE(fs_mak_dir((kTree + u"\\one\\x").c_str()));

    EXPECT_TRUE(fs_del_dir(kTree.c_str(), 1, 2));
    EXPECT_TRUE(fs_is_exist((kTree + u"\\one").c_str()));
    EXPECT_TRUE(fs_is_dir_empty((kTree + u"\\a").c_str()));
    EXPECT_TRUE(fs_del_dir(kTree.c_str(), 1, 1));
    EXPECT_TRUE(fs_is_dir(kTree.c_str()));
    EXPECT_TRUE(fs_is_dir_empty(kTree.c_str()));
    make_file(kTree + u"\\one");
    EXPECT_TRUE(fs_del_dir(kTree.c_str(), 1, 0));
    EXPECT_FALSE(fs_is_exist(kTree.c_str()));
    EXPECT_FALSE(fs_clr_dir(kTree.c_str()));
}

// Somebody who has once started the recorder with sudo can go on without it.
TEST(Fs, WhatRootMakesBelongsToTheOwnerOfTheFolder) {
    if (geteuid() != 0) GTEST_SKIP() << "only root makes files for others";
    constexpr uid_t kSomebody = 1234;
    const Text kFolder = u"C:\\somebody\\s";
    fs_mak_dir(kFolder.c_str());
    ASSERT_EQ(chown(native(kFolder).c_str(), kSomebody, kSomebody), 0);
    fs_mak_dir((kFolder + u"\\a\\b").c_str());
    FileIO().Open((kFolder + u"\\a\\opened").c_str(), kFileWrite | kFileCreateAlways);
    fs_replace_file((kFolder + u"\\a\\b\\replaced").c_str(), "x", 1);
    int found = 0;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(native(kFolder))) {
        struct stat info;
        EXPECT_EQ(lstat(entry.path().c_str(), &info), 0);
        EXPECT_EQ(info.st_uid, kSomebody) << entry.path();
        found++;
    }
    EXPECT_EQ(found, 4);
    fs_del_dir(u"C:\\somebody", 1, 0);
}

TEST(Fs, DeletionNeitherFollowsLinksNorHidesAFailure) {
    zntest::TempFolder precious;
    std::ofstream(precious.path() + "/file") << "kept";
    const Text kTree = u"C:\\links";
    for (const int way : {0, 1, 2}) {
        ASSERT_TRUE(fs_mak_dir((kTree + u"\\in").c_str()));
        std::filesystem::create_symlink(precious.path(), native(kTree + u"\\in\\link"));
        EXPECT_FALSE(fs_clr_dir((kTree + u"\\in\\link").c_str()));
        EXPECT_TRUE(way == 0   ? fs_del_dir(kTree.c_str())
                    : way == 1 ? fs_del_dir(kTree.c_str(), 1, 0)
                               : fs_clr_dir(kTree.c_str()) && fs_del_dir(kTree.c_str()));
        EXPECT_FALSE(fs_is_exist(kTree.c_str()));
    }
    EXPECT_TRUE(std::filesystem::exists(precious.path() + "/file"));

    ASSERT_TRUE(fs_mak_dir(kTree.c_str()));
    FileIO held;
    ASSERT_TRUE(held.Open((kTree + u"\\held").c_str(), kFileWrite | kFileCreateNew));
    make_file(kTree + u"\\other");
    EXPECT_FALSE(fs_clr_dir(kTree.c_str()));
    EXPECT_FALSE(fs_del_dir(kTree.c_str()));
    EXPECT_FALSE(fs_mov_dir(kTree.c_str(), u"C:\\moved"));
    EXPECT_FALSE(fs_is_exist((kTree + u"\\other").c_str()));
    EXPECT_FALSE(fs_del_dir(u"C:\\"));
}

TEST(Fs, CopiesMovesAndRenames) {
    ASSERT_TRUE(fs_mak_dir(u"C:\\files"));
    make_file(u"C:\\files\\a.txt", "new");
    EXPECT_TRUE(fs_attr_set(u"C:\\files\\a.txt", kAttrHidden));
    EXPECT_TRUE(fs_cpy_file(u"C:\\files\\a.txt", u"C:\\files\\deep\\er\\b.txt"));
    EXPECT_EQ(text_of(u"C:\\files\\deep\\er\\b.txt"), "new");
    uint32_t attributes = 0;
    EXPECT_TRUE(fs_attr_get(u"C:\\files\\deep\\er\\b.txt", &attributes));
    EXPECT_EQ(attributes, kAttrHidden);

    make_file(u"C:\\files\\old.txt", "old");
    EXPECT_FALSE(fs_mov_file(u"C:\\files\\a.txt", u"C:\\files\\OLD.txt"));
    EXPECT_TRUE(fs_cpy_file(u"C:\\files\\a.txt", u"C:\\files\\OLD.txt"));
    EXPECT_EQ(text_of(u"C:\\files\\old.txt"), "new");
    EXPECT_TRUE(fs_ren_file(u"C:\\files\\a.txt", u"A.TXT"));
    EXPECT_EQ(text_of(u"C:\\files\\A.TXT"), "new");
    EXPECT_FALSE(fs_cpy_file(u"C:\\files\\deep", u"C:\\files\\copy"));
    EXPECT_FALSE(fs_mov_file(u"C:\\files\\deep", u"C:\\files\\copy"));
    EXPECT_TRUE(fs_mov_dir(u"C:\\files\\deep", u"C:\\files\\moved\\deep"));
    EXPECT_TRUE(fs_is_exist(u"C:\\files\\moved\\deep\\er\\b.txt"));
    EXPECT_FALSE(fs_mov_dir(u"C:\\files\\A.TXT", u"C:\\files\\x"));

    const Text long_name = u"C:\\files\\" + Text(250, u'n');
    EXPECT_TRUE(fs_cpy_file(u"C:\\files\\A.TXT", long_name.c_str()));
    EXPECT_TRUE(fs_replace_file(long_name.c_str(), "newer", 5));
    EXPECT_EQ(text_of(long_name), "newer");
}

TEST(Fs, MovesToAnotherDiskWithoutReplacing) {
    char folder[] = "/dev/shm/zntest-XXXXXX";
    ASSERT_TRUE(mkdtemp(folder));
    platform::set_drive({u'G', platform::DriveKind::kFixed, false, false, u"", folder, 0});
    make_file(u"C:\\here", "moved");
    make_file(u"G:\\there", "kept");
    EXPECT_FALSE(fs_mov_file(u"C:\\here", u"G:\\there"));
    EXPECT_EQ(text_of(u"G:\\there"), "kept");
    EXPECT_TRUE(fs_mov_file(u"C:\\here", u"G:\\new"));
    EXPECT_EQ(text_of(u"G:\\new"), "moved");
    EXPECT_FALSE(fs_is_exist(u"C:\\here"));
    platform::detach_drive(u'G');
    std::filesystem::remove_all(folder);
}

TEST(Fs, LoadsNoLibraryFromAMissingFile) {
    for (const char16_t* path : {u"Q:\\a.dec", u"C:\\none.dec", u""})
        EXPECT_EQ(fs_dll_load(path), 0);
}

TEST(Fs, KeepsAttributes) {
    make_file(u"C:\\attributes.txt");
    const char16_t* path = u"C:\\attributes.txt";
    const uint32_t kAll = kAttrReadOnly | kAttrHidden | kAttrSystem;
    uint32_t now = 0;
    EXPECT_TRUE(fs_attr_set(path, kAll));
    EXPECT_TRUE(fs_attr_get(path, &now));
    EXPECT_EQ(now, kAll);
    FileIO file;
    EXPECT_FALSE(file.Open(path, kFileWrite));
    EXPECT_FALSE(fs_replace_file(path, "y", 1));
    EXPECT_TRUE(fs_attr_mod(path, 0, kAttrReadOnly | kAttrSystem));
    EXPECT_TRUE(fs_replace_file(path, "y", 1));
    EXPECT_TRUE(fs_attr_get(path, &now));
    EXPECT_EQ(now, kAttrHidden);
    EXPECT_TRUE(fs_attr_set(path, kAttrReadOnly));
    EXPECT_TRUE(fs_del_file(path));
    EXPECT_FALSE(fs_attr_set(path, 0));

    EXPECT_TRUE(fs_attr_get(u"C:\\", &now));
    EXPECT_EQ(now, kAttrFolder);
}

TEST(Fs, FindsNamesInOrder) {
    ASSERT_TRUE(fs_mak_dir(u"C:\\find\\Middle"));
    for (const char16_t* name : {u"b.TXT", u"A.txt", u"c", u"d.txt.bak", u"z_1.txt"}) {
        make_file(Text(u"C:\\find\\") + name);
    }
    const struct {
        const char16_t* pattern;
        Text names;
    } kCases[] = {{u"C:\\find\\*.*", u"A.txt b.TXT c d.txt.bak Middle z_1.txt "},
                  {u"C:\\Find\\*.txt", u"A.txt b.TXT z_1.txt "},
                  {u"C:\\find\\?.*", u"A.txt b.TXT c d.txt.bak "},
                  {u"C:\\find\\*1*", u"z_1.txt "},
                  {u"C:\\find\\C", u"c "},
                  {u"C:\\find\\*.dat", u""},
                  {u"C:\\nowhere\\*", u""},
                  {u"Q:\\*", u""}};
    for (const auto& row : kCases) {
        ffdata found;
        Text names;
        const Param search = fs_find_first(row.pattern, &found);
        for (int more = search != 0; more; more = fs_find_next(search, &found)) {
            names += Text(found.name) + u' ';
            EXPECT_EQ(found.attributes, Text(found.name) == u"Middle" ? kAttrFolder : 0u);
            EXPECT_EQ(found.size, Text(found.name) == u"Middle" ? 0u : 1u);
        }
        fs_find_close(search);
        EXPECT_EQ(names, row.names);
    }
}

TEST(Fs, ADeletedRecordingGivesItsSpaceBackAtOnce) {
    make_file(u"C:\\rec.tbl", "recording");
    FileIO reader;
    ASSERT_TRUE(reader.Open(u"C:\\rec.tbl", kFileRead));
    EXPECT_FALSE(fs_del_file(u"C:\\rec.tbl"));
    EXPECT_TRUE(fs_del_recording(u"C:\\rec.tbl"));
    EXPECT_EQ(reader.GetFileSize64(), 0);
    EXPECT_FALSE(fs_is_exist(u"C:\\rec.tbl"));

    make_file(u"C:\\kept.tbl", "kept");
    std::filesystem::create_symlink(native(u"C:\\kept.tbl"), native(u"C:\\link.tbl"));
    std::filesystem::create_hard_link(native(u"C:\\kept.tbl"), native(u"C:\\second.tbl"));
    EXPECT_TRUE(fs_del_recording(u"C:\\link.tbl"));
    EXPECT_TRUE(fs_del_recording(u"C:\\second.tbl"));
    EXPECT_EQ(text_of(u"C:\\kept.tbl"), "kept");
}

// Two programs that replace a file are killed at any moment. The file must then hold the whole text
// of one of them.
TEST(Fs, AReplacedFileIsOldOrNewAfterAKill) {
    const char16_t* path = u"C:\\replaced\\file.dat";
    ASSERT_TRUE(fs_mak_dir(u"C:\\replaced"));
    ASSERT_TRUE(fs_replace_file(path, "first", 5));
    for (int round = 0; round < 12; ++round) {
        zntest::Process one("replaces"), two("replaces");
        ASSERT_EQ(one.hear(), "replaced");
        usleep(round * 97 % 1000);
        one.kill();
        two.kill();
        const std::string text = text_of(path);
        ASSERT_EQ(text.size(), 100'000u);
        ASSERT_EQ(text.find_first_not_of(text[0]), text.npos);
    }
    // The files that killed writers left beside it are used again, and searches leave them out.
    ffdata found;
    const Param search = fs_find_first(u"C:\\replaced\\*.*", &found);
    EXPECT_FALSE(fs_find_next(search, &found));
    fs_find_close(search);
    const std::filesystem::directory_iterator all(native(u"C:\\replaced"));
    EXPECT_LE(std::distance(begin(all), end(all)), 3);
}

const zntest::Part replaces("replaces", [](zntest::Channel& parent) {
    for (char letter = 'a';; letter = letter == 'z' ? 'a' : letter + 1) {
        const std::string text(100'000, letter);
        if (!fs_replace_file(u"C:\\replaced\\file.dat", text.data(), text.size())) return 1;
        if (letter == 'a') parent.say("replaced");
    }
});

TEST(Fs, AFullDriveKeepsTheOldFile) {
    zntest::TempFolder folder;
    platform::set_drive(
        {u'F', platform::DriveKind::kFixed, false, false, u"", folder.path(), 1000});
    // Waits, because the drive's files are counted anew after each change.
    const auto has_free = [](uint64_t bytes) {
        return zntest::eventually([&] { return platform::drive_space(u'F')->free == bytes; });
    };
    const std::string small(600, 's'), large(1001, 'l');
    EXPECT_TRUE(fs_replace_file(u"F:\\a", small.data(), small.size()));
    EXPECT_TRUE(has_free(400));
    EXPECT_FALSE(fs_replace_file(u"F:\\a", large.data(), large.size()));
    EXPECT_EQ(text_of(u"F:\\a"), small);
    EXPECT_FALSE(fs_cpy_file(u"F:\\a", u"F:\\b"));
    EXPECT_FALSE(fs_is_exist(u"F:\\b"));
    EXPECT_TRUE(fs_mov_file(u"F:\\a", u"C:\\from_f"));
    EXPECT_TRUE(has_free(1000));
    EXPECT_TRUE(fs_cpy_file(u"C:\\from_f", u"F:\\b"));
    EXPECT_TRUE(has_free(400));
    EXPECT_FALSE(fs_mov_file(u"C:\\from_f", u"F:\\c"));
    EXPECT_TRUE(has_free(400));
    EXPECT_TRUE(fs_del_recording(u"F:\\b"));
    EXPECT_TRUE(has_free(1000));
    platform::detach_drive(u'F');
}

TEST(Fs, AFolderThatCannotBeReadIsNotEmpty) {
    const char16_t* folder = u"C:\\unreadable";
    fs_mak_dir(folder);
    make_file(u"C:\\unreadable\\a");
    // Without free file handles nobody can read the folder. Permissions wouldn't stop root.
    rlimit files;
    getrlimit(RLIMIT_NOFILE, &files);
    const rlimit none = {0, files.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    const int done = fs_is_dir_empty(folder) + fs_clr_dir(folder) + fs_del_dir(folder, 1, 1);
    setrlimit(RLIMIT_NOFILE, &files);
    EXPECT_EQ(done, 0);
}

}  // namespace
}  // namespace zn
