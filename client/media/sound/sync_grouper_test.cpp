/*
 * Feeds sound blocks and pictures to the grouper and compares the units that become ready, written
 * as text. The fixture is itself a grouper, so each test starts with an empty one.
 */
#include "client/media/sound/sync_grouper.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

// Keeps the times above 0, because the grouper starts with 0 as its last sound time and would
// refuse a block at 0 as repeated.
constexpr utime kStart = 100'000;

class SyncGrouperTest : public testing::Test, public SyncGrouper {
 protected:
    SyncResult sound(utime time, uint8_t bits = 8) {
        return add_sound(kStart + time, {16000, 1, bits}, &bits, 1);
    }
    SyncResult picture(utime time) { return add_picture({.time = kStart + time}, this); }

    // The unit as text: "s" for its sound, and for each picture how many ms after the unit's start
    // it is due.
    static std::string text(const SyncUnit& unit) {
        std::string places = unit.sound ? "(s" : "(";
        for (const SyncPicture& picture : unit.pictures)
            places += " " + std::to_string(picture.due - unit.start);
        return places + ")";
    }
    std::string units() {
        std::string all;
        for (const SyncUnit& unit : ready()) all += text(unit);
        return all;
    }
};

TEST_F(SyncGrouperTest, PicturesAreSpreadOverTheSecondOfTheirSound) {
    // The first block ends where the next begins, after 500 ms, so the picture at 250 is due at
    // 250 * 1000 / 500 = 500.
    picture(-400), sound(0), picture(0), picture(250), sound(500), picture(750), picture(1200);
    sound(1500), picture(1600), sound(30'000), picture(30'100);
    flush();
    EXPECT_EQ(units(), "( 0)(s 0 500)(s 250 700)(s 100)(s 100)()");
    EXPECT_EQ(flush(), kSyncRepeated);
}

TEST_F(SyncGrouperTest, WithoutSoundPausesAreKeptUpToASecond) {
    // The picture at 9000 follows a unit that ended at 1500. Its unit starts at max(1500, 9000 -
    // 1000) = 8000, so it is due after 1000.
    for (const utime time : {0, 600, 1100, 1500, 9000}) picture(time);
    flush();
    EXPECT_EQ(units(), "( 0 600)( 500 900)( 1000)()");
}

TEST_F(SyncGrouperTest, RefusesWhatIsRepeatedOrTooMuch) {
    EXPECT_EQ(sound(0, 0), kSyncBadFormat);
    // Both calls pass the same origin, so the second is no copy.
    EXPECT_EQ(picture(0) + picture(0), kSyncTaken);
    EXPECT_EQ(add_picture({.time = kStart}, nullptr), kSyncRepeated);
    for (utime time = 1000; picture(time) != kSyncFull;) time += 1000;
    EXPECT_EQ(ready().size(), 10u);
    sound(50'000);
    EXPECT_EQ(sound(50'000), kSyncRepeated);
}

TEST_F(SyncGrouperTest, PicturesGoOnWhenTheSoundHasEnded) {
    sound(0);
    for (int i = 0; i < 199; ++i) picture(i * 30);
    EXPECT_EQ(units(), "");
    // The 200th picture gives the sound up; the next one lets the pictures be grouped.
    picture(6000), picture(6030);
    EXPECT_EQ(bytes_per_second(), 0);
    ASSERT_EQ(ready().size(), 5u);
    EXPECT_TRUE(ready().front().sound);
}

}  // namespace
}  // namespace zn
