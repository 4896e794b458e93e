#include "store/blockdb/timeline/gone_spans.h"

#include <gmock/gmock.h>

#include "common/files/fs.h"
#include "store/blockdb/timeline/timeline_file.h"

namespace zn {
namespace {

using testing::ElementsAre;

const std::u16string kStorage = u"C:\\gone";

TEST(GoneSpans, GrowWithTheKeepPeriodAndTellTheKindsApart) {
    fs_del_dir(kStorage.c_str(), 1, 0);
    fs_mak_dir(kStorage.c_str());
    ensure_timeline(kStorage, 0);
    const tagEXTTLItem day{.start = 100, .end = 900, .kind = kRecContinuous},
        event{.start = 901, .end = 950, .kind = kRecMotion};
    EXPECT_TRUE(read_gone(kStorage, 0).empty());
    note_gone(kStorage, 0, {day, event}, 100);
    note_gone(kStorage, 0, {day, event}, 200);
    tagEXTTLItem rest = day;
    rest.start = 200;
    note_gone(kStorage, 0, {rest, event}, 300);
    EXPECT_THAT(read_gone(kStorage, 0), ElementsAre(GoneSpan{100, 300, kRecContinuous}));
    rest.start = 300;
    note_gone(kStorage, 0, {rest, event}, 1000, kEventTable);
    note_gone(kStorage, 0, {rest}, 1000);
    EXPECT_THAT(read_gone(kStorage, 0),
                ElementsAre(GoneSpan{100, 300, kRecContinuous}, GoneSpan{901, 950, kRecMotion},
                            GoneSpan{300, 900, kRecContinuous}));

    // Of very many, the latest half stays.
    std::vector<tagEXTTLItem> events;
    for (utime time = 1000; time < 61'000; time += 2)
        events.push_back({.start = time, .end = time + 1, .kind = kRecMotion});
    note_gone(kStorage, 0, events, 60'990);
    note_gone(kStorage, 0, {events.back()}, 70'000);
    const std::vector<GoneSpan> gone = read_gone(kStorage, 0);
    EXPECT_LT(gone.size(), 20'000u);
    EXPECT_EQ(gone.back().start, events.back().start);
    EXPECT_EQ(gone[gone.size() - 2].end, 60'989);
}

}  // namespace
}  // namespace zn
