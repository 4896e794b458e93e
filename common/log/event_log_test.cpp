#include "common/log/event_log.h"

#include <gmock/gmock.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <random>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "common/time/utime.h"

namespace zn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr char16_t kFolder[] = u"C:\\logs";

class EventLogTest : public testing::Test {
 protected:
    EventLogTest() {
        setenv("TZ", "UTC", 1);
        fs_del_dir(kFolder);
        log_.SetDir(kFolder);
    }

    // "level type text" of each record from `start` to `end`.
    std::vector<std::u16string> read(utime start, utime end, int first = 0, int count = 1'000'000,
                                     int level = 0, int type = 0) {
        tagLogItem* items;
        int returned;
        log_.in(start, end, level, type, first, count, items, returned, found_);
        std::vector<std::u16string> all;
        for (int i = 0; i < returned; ++i) {
            all.push_back(
                platform::format(u"%d %d %s", items[i].level, items[i].type, items[i].text));
            delete[] items[i].text;
        }
        delete[] items;
        return all;
    }
    std::vector<std::u16string> read_all() {
        const utime now = getcurutime();
        return read(now - kDay, now + kMinute);
    }
    static std::u16string only_file() {
        std::deque<std::u16string> names;
        ZnLog::GetLogFileList(kFolder, names);
        return names.empty() ? u"" : std::u16string(kFolder) + u"\\" + names.back();
    }

    ZnLog log_;
    int found_ = 0;
};

TEST_F(EventLogTest, WritesRecordsInTheFormatOfTheFile) {
    log_.out(kLogNormal, kLogNetwork, u"%s", u"Client Connected");
    log_.out(kLogNormal, kLogNetwork, u"");
    FileIO file;
    ASSERT_TRUE(file.Open(only_file().c_str(), kFileRead));
    std::u16string text(file.GetFileSize32() / 2, 0);
    file.Read(text.data(), file.GetFileSize32());
    for (char16_t& c : text) c = c >= '0' && c <= '9' ? '0' : c;
    EXPECT_EQ(
        text,
        u"\uFEFF<item date=\"0000/00/00\" time=\"00:00:00\" level=\"normal\" type=\"network\" "
        u"contents=\"Client Connected\"/>\r\n");
}

TEST_F(EventLogTest, TextsCannotMakeRecordsOfTheirOwn) {
    log_.out(kLogFatal, kLogSystem, u"user %s",
             u"x\"/>\r\n<item date=\"2007/10/01\" contents=\"a=b");
    log_.out(9, 99, u"it's %s", std::u16string(3000, 'x'));
    const std::vector<std::u16string> records = read_all();
    EXPECT_THAT(records, ElementsAre(u"1 1 user x'/    item date'2007/10/01' contents'ab",
                                     u"0 0 it's " + std::u16string(1018, 'x')));
}

TEST_F(EventLogTest, GivesPagesOfARange) {
    for (int i = 0; i < 25; ++i) log_.out(kLogNormal, kLogDb, u"%d", i);
    utime now = getcurutime();
    EXPECT_EQ(read(now - kMinute, now, 0, 10).size(), 10u);
    EXPECT_EQ(found_, 25);
    EXPECT_EQ(read(now - kMinute, now, 20, 10).front(), u"3 4 20");
    EXPECT_EQ(found_, 25);
    EXPECT_THAT(read(now - 9 * kDay, now - 8 * kDay), IsEmpty());
    EXPECT_EQ(found_, 0);

    log_.out(kLogCritical, kLogSystem, u"a");
    log_.out(kLogCritical, kLogDb, u"b");
    now = getcurutime();
    EXPECT_THAT(read(now - kMinute, now, 0, 10, kLogCritical), ElementsAre(u"2 1 a", u"2 4 b"));
    EXPECT_EQ(found_, 2);
    EXPECT_THAT(read(now - kMinute, now, 0, 10, kLogCritical, kLogDb), ElementsAre(u"2 4 b"));
    EXPECT_THAT(read(now - kMinute, now, 25, 10, 0, kLogDb), ElementsAre(u"2 4 b"));
}

TEST_F(EventLogTest, ReadsByTimeAndSkipsCutRecords) {
    const std::u16string text =
        u"\uFEFF<item date=\"2007/10/01\" time=\"10:00:00\" level=\"NORMAL\" type=\"alarm in\" "
        u"contents=\"a < b > c\"/>\r\n"
        u"<item date=\"2007/10/01\" time=\"11:00:00\" level=\"normal\" type=\"db\" contents=\"cut"
        u"<item date='2007/10/01' time='12:00:00' level='normal' type='db' contents='say "
        u"\"b\"'/>\r\n"
        u"<item date=\"2007/10/01\" time=\"12:30:00\" color=\"red\"/>\r\n"
        u"<other date=\"2007/10/01\" time=\"12:30:00\"/><item da"
        u"<item date=\"2007/10/01\" time=\"13:00:00\" level=\"x\" type=\"db\" contents=\"c\"/>\r\n"
        u"<item date=\"2007/10/01\" time=\"14:00:00\" contents=\"never ended";
    fs_mak_dir(kFolder);
    fs_replace_file(u"C:\\logs\\znsvr_2007_10_01.log", text.data(), text.size() * 2);
    const SYSTEMTIME day = {2007, 10, 0, 1, 0, 0, 0, 0};
    utime start;
    stmtoutime(&day, nullptr, &start, 0);
    EXPECT_THAT(read(start, start + kDay),
                ElementsAre(u"3 8 a < b > c", u"3 4 say \"b\"", u"0 4 c"));
    EXPECT_THAT(read(start + 12 * kHour, start + 13 * kHour - 1), ElementsAre(u"3 4 say \"b\""));
    EXPECT_EQ(read(start - kDay, start + 9 * kDay).size(), 3u);
}

TEST_F(EventLogTest, ListsDayFilesOnly) {
    fs_mak_dir(kFolder);
    for (const char16_t* name : {u"znsvr_2007_10_02.log", u"znsvr_2007_10_01.log", u"mine.log",
                                 u"znsvr_2007_10.log", u"znsvr_2007_10_01.old.log"}) {
        fs_replace_file((std::u16string(kFolder) + u"\\" + name).c_str(), "", 0);
    }
    std::deque<std::u16string> names;
    EXPECT_EQ(ZnLog::GetLogFileList(kFolder, names), 1);
    EXPECT_THAT(names, ElementsAre(u"znsvr_2007_10_01.log", u"znsvr_2007_10_02.log"));
    EXPECT_EQ(ZnLog::GetLogFileList(u"C:\\none", names), 0);
    SYSTEMTIME date = {9, 9, 9, 9, 9, 9, 9, 9};
    EXPECT_EQ(ZnLog::FileName2Date(u"mine.log", date), 1);
    EXPECT_EQ(date, (SYSTEMTIME{0, 0, 9, 0, 9, 9, 9, 9}));
}

TEST_F(EventLogTest, TwoProgramsLoseNoRecord) {
    constexpr int kEach = 500;
    pid_t writers[2];
    for (pid_t& writer : writers) {
        writer = fork();
        if (writer == 0) {
            for (int i = 0; i < kEach; ++i) log_.out(kLogNormal, kLogSystem, u"%d", i);
            _exit(0);
        }
    }
    for (const pid_t writer : writers) waitpid(writer, nullptr, 0);
    std::vector<std::u16string> records = read_all();
    std::sort(records.begin(), records.end());
    EXPECT_EQ(records.size(), 2u * kEach);
    records.erase(std::unique(records.begin(), records.end()), records.end());
    EXPECT_EQ(records.size(), 1u * kEach);
}

TEST_F(EventLogTest, AKilledWriterLosesNoWrittenRecord) {
    // Number of records that were surely written.
    auto* written = static_cast<std::atomic<int>*>(mmap(nullptr, sizeof(std::atomic<int>),
                                                        PROT_READ | PROT_WRITE,
                                                        MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    std::mt19937 random(1);
    for (int i = 0; i < 200; ++i) {
        const pid_t writer = fork();
        if (writer == 0) {
            const std::u16string text(1000, 'x');
            for (;; ++*written) log_.out(kLogNormal, kLogSystem, u"%s", text);
        }
        usleep(random() % 2000);
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        log_.out(kLogNormal, kLogSystem, u"after");
        ++*written;
    }
    const std::vector<std::u16string> records = read_all();
    EXPECT_EQ(std::count(records.begin(), records.end(), u"3 1 after"), 200);
    EXPECT_GE(static_cast<int>(records.size()), *written);
    EXPECT_LE(static_cast<int>(records.size()), *written + 200);
    munmap(written, sizeof *written);
}

}  // namespace
}  // namespace zn
