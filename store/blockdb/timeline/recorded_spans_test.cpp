#include "store/blockdb/timeline/recorded_spans.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "common/files/fs.h"
#include "platform/files/paths.h"

namespace zn {
namespace {

using testing::ElementsAre;

const std::u16string kFolder = u"C:\\recorded";

std::vector<RecordedSpan> noted(utime from, utime to) {
    return read_recorded(kFolder, 0, from, to);
}

TEST(RecordedSpans, KeepWhatTheTimelineForgetsAndTellTheKindsApart) {
    fs_del_dir(kFolder.c_str(), 1, 0);
    EXPECT_TRUE(noted(0, 9999).empty());
    tagEXTTLItem day{.start = 100, .end = 200, .kind = kRecContinuous};
    const tagEXTTLItem event{.start = 901, .end = 950, .kind = kRecMotion};
    note_recorded(kFolder, u'D', 0, {day});
    day.start = 150;  // its beginning was deleted, and it has grown
    day.end = 900;
    note_recorded(kFolder, u'D', 0, {day, event});
    note_recorded(kFolder, u'D', 0, {day, event});
    note_recorded(kFolder, u'E', 0, {{.start = 951, .end = 990, .kind = kRecMotion}});
    const RecordedSpan whole_day{100, 900, kRecContinuous, 'D'}, first{901, 950, kRecMotion, 'D'},
        second{951, 990, kRecMotion, 'E'};
    EXPECT_THAT(noted(0, 9999), ElementsAre(whole_day, first, second));
    EXPECT_THAT(noted(900, 950), ElementsAre(first));
    EXPECT_THAT(noted(300, 400), ElementsAre(whole_day));
    // Another PC may ask for a range that ends before it starts.
    EXPECT_TRUE(noted(960, 300).empty());

    forget_recorded(kFolder, 0, 500);
    EXPECT_THAT(noted(0, 9999), ElementsAre(RecordedSpan{100, 500, kRecContinuous, 'D'}));
}

TEST(RecordedSpans, AfterYearsTheOlderHalfGoes) {
    fs_del_dir(kFolder.c_str(), 1, 0);
    const tagEXTTLItem event{.start = 10, .end = 20, .kind = kRecMotion};
    note_recorded(kFolder, u'D', 0, {event});
    const std::string file = platform::find_path(kFolder + u"\\D01.dat");
    constexpr uint64_t kYears = 2'000'001 * sizeof(RecordedSpan);
    std::filesystem::resize_file(file, kYears);
    note_recorded(kFolder, u'D', 0, {event});
    EXPECT_LT(std::filesystem::file_size(file), kYears * 6 / 10);
    EXPECT_THAT(noted(5, 15), ElementsAre(RecordedSpan{10, 20, kRecMotion, 'D'}));
}

}  // namespace
}  // namespace zn
