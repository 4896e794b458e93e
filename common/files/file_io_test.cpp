#include "common/files/file_io.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include "common/files/fs.h"
#include "platform/disks/drives.h"
#include "platform/files/root.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

void write_text(const char16_t* path, const std::string& text) {
    FileIO file;
    ASSERT_TRUE(file.Open(path, kFileWrite | kFileCreateAlways));
    ASSERT_EQ(file.Write(text.data(), text.size()), text.size());
}

std::string read_text(const char16_t* path) {
    FileIO file;
    if (!file.Open(path, kFileRead | kFileShareRead | kFileShareWrite)) return "(none)";
    std::string text(file.GetFileSize32(), 0);
    text.resize(file.Read(text.data(), text.size()));
    return text;
}

TEST(FileIo, MovesReadsAndWrites) {
    FileIO file;
    EXPECT_FALSE(file.Open(u"C:\\nowhere\\a.bin", kFileWrite | kFileCreateAlways));
    ASSERT_TRUE(fs_mak_dir(u"C:\\io"));
    ASSERT_TRUE(file.Open(u"C:\\io\\a.bin", kFileRead | kFileWrite | kFileCreateAlways));
    EXPECT_EQ(file.Write("0123456789", 10), 10u);
    EXPECT_EQ(file.Seek32(-4, 2), 6u);
    EXPECT_EQ(file.Seek32(-7, 1), 0xFFFFFFFF);
    char text[8] = {};
    EXPECT_EQ(file.Read(text, 8), 4u);
    EXPECT_STREQ(text, "6789");
    EXPECT_EQ(file.WriteAt(2, "xy", 2), 2u);
    EXPECT_EQ(file.Tell64(), 10);

    EXPECT_EQ(file.Seek64(3, 0), 3);
    EXPECT_TRUE(file.SetEOF());
    EXPECT_EQ(file.GetFileSize64(), 3);
    EXPECT_TRUE(file.SetFileSize64(100'000));
    EXPECT_EQ(file.Tell32(), 100'000u);
    EXPECT_TRUE(file.SetFileSize32(0));
    EXPECT_EQ(file.GetFileSize32(), 0u);

    EXPECT_FALSE(file.Open(u"C:\\io\\a.bin", kFileWrite | kFileCreateNew));
    EXPECT_FALSE(file.IsOpen());
    EXPECT_FALSE(file.Open(u"C:\\io", kFileRead));
    EXPECT_EQ(file.Read(text, 8), 0u);
}

TEST(FileIo, FindsNamesWhateverTheirCase) {
    ASSERT_TRUE(fs_mak_dir(u"C:\\Case\\Inner"));
    write_text(u"C:\\Case\\Inner\\Größe.TXT", "one");
    EXPECT_EQ(read_text(u"c:/case/INNER/GRÖSSE.txt"), "(none)");
    EXPECT_EQ(read_text(u"c:/case/INNER/GRÖßE.txt"), "one");
    write_text(u"C:\\CASE\\inner\\größe.txt", "two");
    EXPECT_EQ(read_text(u"C:\\Case\\Inner\\Größe.TXT"), "two");
    FileIO file;
    EXPECT_FALSE(file.Open(u"C:\\CASE\\inner\\größe.txt", kFileWrite | kFileCreateNew));
    EXPECT_FALSE(file.Open(u"C:\\CASE\\inner\\größe.txt", kFileRead | kFileExactName));
    EXPECT_TRUE(file.Open(u"C:\\CASE\\inner\\Größe.TXT", kFileRead | kFileExactName));
}

// Each row: the flags with which the first program opens the file, the flags of the second program,
// and whether that may open it.
TEST(FileIo, ShareFlagsBindOtherPrograms) {
    constexpr uint32_t kAll = kFileShareRead | kFileShareWrite | kFileShareDelete;
    const struct {
        uint32_t held, wanted;
        bool opens;
    } kCases[] = {
        {kFileRead | kAll, kFileWrite, false},
        {kFileRead, kFileRead | kAll, false},
        {kFileRead | kFileShareRead, kFileRead | kAll, true},
        {kFileRead | kFileShareRead, kFileRead | kFileShareRead, true},
        {kFileRead | kFileShareRead, kFileWrite | kAll, false},
        {kFileRead | kFileShareRead, kFileCreateAlways | kAll, false},
        {kFileWrite | kAll, kFileRead | kFileShareRead, false},
        {kFileWrite | kAll, kFileRead | kFileShareWrite, true},
        {kFileRead | kFileWrite | kAll, kFileRead | kFileWrite | kAll, true},
        {kFileRead | kFileShareWrite, kFileWrite | kFileShareRead, true},
    };
    write_text(u"C:\\shared.txt", "text");
    zntest::Process other("opener");
    for (const auto& row : kCases) {
        ASSERT_TRUE(other.say(std::to_string(row.held)));
        ASSERT_EQ(other.hear(), "open");
        FileIO file;
        EXPECT_EQ(file.Open(u"C:\\shared.txt", row.wanted), row.opens)
            << std::hex << row.held << " then " << row.wanted;
    }
    EXPECT_FALSE(fs_del_file(u"C:\\shared.txt"));
    other.kill();
    EXPECT_EQ(read_text(u"C:\\shared.txt"), "text");
    EXPECT_TRUE(fs_del_file(u"C:\\shared.txt"));
}

const zntest::Part opener("opener", [](zntest::Channel& parent) {
    FileIO file;
    for (;;) {
        const std::string flags = parent.hear();
        if (flags.empty()) return 0;
        parent.say(file.Open(u"C:\\shared.txt", std::stoul(flags)) ? "open" : "refused");
    }
});

// Programs that open a file for themselves alone take turns, even when all try at once, and after
// one was killed.
TEST(FileIo, OneProgramAtATimeHasAnUnsharedFile) {
    constexpr int kPrograms = 4, kRounds = 100;
    const uint32_t zero = 0;
    ASSERT_TRUE(fs_replace_file(u"C:\\turns", &zero, sizeof zero));
    {
        zntest::Process killed("counts", {"1000000"});
        ASSERT_EQ(killed.hear(), "counting");
    }
    uint32_t start = 0;
    FileIO file;
    ASSERT_TRUE(file.Open(u"C:\\turns", kFileRead));
    ASSERT_EQ(file.Read(&start, sizeof start), sizeof start);
    file.Close();

    std::vector<std::unique_ptr<zntest::Process>> programs;
    for (int i = 0; i < kPrograms; ++i) {
        programs.push_back(std::make_unique<zntest::Process>(
            "counts", std::vector<std::string>{std::to_string(kRounds)}));
    }
    for (const auto& program : programs) EXPECT_EQ(program->wait(), 0);
    uint32_t count = 0;
    ASSERT_TRUE(file.Open(u"C:\\turns", kFileRead));
    ASSERT_EQ(file.Read(&count, sizeof count), sizeof count);
    EXPECT_EQ(count, start + kPrograms * kRounds);
}

const zntest::Part counts("counts", [](zntest::Channel& parent) {
    const int rounds = std::stoi(zntest::part_arguments()[0]);
    for (int done = 0; done < rounds;) {
        FileIO file;
        if (!file.Open(u"C:\\turns", kFileRead | kFileWrite)) continue;
        uint32_t count;
        if (file.ReadAt(0, &count, sizeof count) != sizeof count) return 1;
        ++count;
        if (file.WriteAt(0, &count, sizeof count) != sizeof count) return 1;
        if (++done == 1) parent.say("counting");
    }
    return 0;
});

}  // namespace
}  // namespace zn
