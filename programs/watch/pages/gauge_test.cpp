#include "programs/watch/pages/gauge.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

std::u16string warning(const StorageGauge::Reading& reading) {
    return reading.warning ? reading.warning : u"";
}

TEST(StorageGauge, SizesHaveOneDigitAndAUnit) {
    const std::pair<int64_t, std::u16string> cases[] = {{0, u"0.0 KB"},
                                                        {512, u"0.5 KB"},
                                                        {1023, u"1.0 KB"},
                                                        {1536, u"1.5 KB"},
                                                        {3LL << 40, u"3.0 TB"}};
    for (const auto& [bytes, text] : cases) EXPECT_EQ(size_text(bytes), text);
}

TEST(StorageGauge, AStoreThatWillStopWarnsOnceForEachLevelAndSize) {
    StorageGauge gauge;
    EXPECT_EQ(warning(gauge.read(500, 460, 0)), u"");
    gauge.set_stops_when_full(true);
    EXPECT_EQ(warning(gauge.read(500, 460, 0)), u"IDS_DB_ALMOST_FULL");
    EXPECT_EQ(warning(gauge.read(500, 470, 0)), u"");
    EXPECT_TRUE(gauge.read(500, 470, 0).alarming);
    EXPECT_EQ(warning(gauge.read(500, 501, 0)), u"IDS_DB_FULL");
    EXPECT_EQ(warning(gauge.read(501, 470, 0)), u"");
    EXPECT_EQ(warning(gauge.read(501, 300, 0)), u"") << "much was deleted";
    EXPECT_EQ(warning(gauge.read(500, 470, 0)), u"IDS_DB_ALMOST_FULL");
    EXPECT_EQ(warning(gauge.read(510, 470, 0)), u"IDS_DB_ALMOST_FULL");
}

TEST(StorageGauge, AStoreWithoutRoomForItsFirstRecordingIsFull) {
    StorageGauge gauge;
    const auto reading = gauge.read(0, 0, 0);
    EXPECT_EQ(reading.normal.percent, 100);
    EXPECT_TRUE(reading.alarming);
    EXPECT_EQ(warning(reading), u"IDS_DB_FULL");
}

TEST(StorageGauge, OverwritingCountsAsFullUnlessEventsHaveTheirShare) {
    StorageGauge gauge;
    gauge.set_overwriting(true);
    EXPECT_EQ(gauge.read(1000, 504, 4).normal.percent, 100);
    gauge.set_protects_events(true);
    const auto reading = gauge.read(1000, 504, 4);
    EXPECT_EQ(reading.normal.percent, 50);
    EXPECT_EQ(reading.events->percent, 1);
    EXPECT_EQ(warning(gauge.read(1000, 950, 900)), u"IDS_DB_ALMOST_FULL");
}

}  // namespace
}  // namespace zn
