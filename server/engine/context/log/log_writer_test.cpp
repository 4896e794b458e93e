#include "server/engine/context/log/log_writer.h"

#include <gmock/gmock.h>

#include <future>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "common/time/utime.h"
#include "platform/disks/drives.h"
#include "platform/text/utf.h"
#include "services/time/trusted_clock.h"

namespace zn {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr char16_t kFolder[] = u"C:\\written";

class LogWriterTest : public testing::Test {
 protected:
    LogWriterTest() {
        fs_del_dir(kFolder, 1, 0);
        log_.SetDir(kFolder);
        writer_.emplace([this](const std::u16string& fault) {
            faults_.push_back(platform::to_utf8(fault));
            if (!hold_.valid()) return;
            hangs_.set_value();
            hold_.wait();
        });
    }

    std::vector<std::string> Written() {
        tagLogItem* items;
        int returned, found;
        log_.in(trusted_now() - kDay, trusted_now() + kDay, 0, 0, 0, 100'000, items, returned,
                found);
        std::vector<std::string> texts;
        for (int i = 0; i < returned; i++) {
            texts.push_back(platform::to_utf8(items[i].text));
            delete[] items[i].text;
        }
        delete[] items;
        return texts;
    }

    ZnLog log_;
    std::vector<std::string> faults_;
    std::shared_future<void> hold_;
    std::promise<void> hangs_;
    std::optional<LogWriter> writer_;
};

TEST_F(LogWriterTest, StrangersCannotUseUpTheDay) {
    const SYSTEMTIME today = utime_to_localstm(trusted_now());
    char16_t name[64];
    ZnLog::Date2FileName(today, name);
    fs_mak_dir(kFolder);
    FileIO day;
    day.Open((kFolder + std::u16string(u"\\") + name).c_str(),
             kFileWrite | kFileCreateAlways | kFileShareRead | kFileShareWrite);
    day.SetFileSize64(LogWriter::kMostOfNetwork);
    const auto grows = [&](LogType type) {
        const int64_t before = day.GetFileSize64();
        writer_->Write(log_, kLogNormal, type, u"text");
        writer_->Flush();
        return day.GetFileSize64() > before;
    };
    EXPECT_FALSE(grows(kLogNetwork));
    EXPECT_TRUE(grows(kLogDb));
    EXPECT_THAT(faults_, IsEmpty());
    day.SetFileSize64(LogWriter::kMostADay);
    EXPECT_FALSE(grows(kLogDb));
    EXPECT_THAT(faults_, ElementsAre("the event log of today is full. its next records are only "
                                     "shown."));
}

TEST_F(LogWriterTest, NobodyWaitsForAHangingDiskAndMissingRecordsAreCounted) {
    std::promise<void> works;
    hold_ = works.get_future().share();
    log_.SetDir(u"M:\\nowhere");
    writer_->Write(log_, kLogNormal, kLogVideo, u"first");
    hangs_.get_future().wait();
    for (int i = 0; i < 5000; i++) {
        writer_->Write(log_, kLogNormal, kLogVideo, platform::format(u"%d", i));
    }
    log_.SetDir(kFolder);
    works.set_value();
    writer_->Flush();
    writer_->Write(log_, kLogNormal, kLogVideo, u"again");
    writer_.reset();
    EXPECT_THAT(faults_, ElementsAre("the event log cannot be written. check its folder and "
                                     "drive."));
    EXPECT_THAT(Written(), Contains(testing::HasSubstr("record(s) are missing here")));
}

}  // namespace
}  // namespace zn
