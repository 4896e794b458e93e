/*
 * Drives Guesses with times given by hand, so that an hour passes at once. The strangers'
 * addresses begin at 1000 and never meet the two named PCs, and a new object on the same file
 * plays the restart.
 */
#include "server/engine/network/peers/guesses.h"

#include <gtest/gtest.h>

#include "common/files/fs.h"
#include "common/time/utime.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr uint32_t kShop = 1, kHome = 2;
constexpr int64_t kBegin = 100'000;

class GuessesTest : public testing::Test {
 protected:
    GuessesTest() { fs_del_file(kFile); }

    bool MayTry(const char16_t* password, uint32_t address, int64_t now = kBegin) {
        return guesses->Try(u"ann", password, address, now) == Guesses::Answer::kMayTry;
    }
    // Tries all passwords of four digits, each from another address. Returns how many could be
    // tried.
    int Guess(int64_t now) {
        int tried = 0;
        for (int i = 0; i < 10'000; i++)
            tried += MayTry(platform::format(u"%04d", i).c_str(), 1000 + i, now);
        return tried;
    }

    static constexpr char16_t kFile[] = u"C:\\known-pcs.txt";
    std::optional<Guesses> guesses{kFile};
};

TEST_F(GuessesTest, AThousandAddressesGetNoMoreTriesThanOne) {
    EXPECT_LE(Guess(kBegin), 100);
    // The first hundred tries have moved the record to kBegin + 100 minutes. An hour later the
    // limit is kBegin + 160 minutes, which leaves room for 60 more.
    EXPECT_LE(Guess(kBegin + kHour), 60);
    EXPECT_EQ(guesses->Try(u"bob", u"1", 1000, kBegin + kHour), Guesses::Answer::kMayTry);
}

TEST_F(GuessesTest, StrangersLockNobodyOutOfAPcThatHeHasUsed) {
    ASSERT_TRUE(MayTry(u"right", kShop));
    guesses->Accept(u"ann", kShop);
    // The old object is destroyed before the new one is made, so a PC that was not saved yet is
    // written before the file is loaded.
    guesses.emplace(kFile);  // the recorder restarts
    Guess(kBegin);
    EXPECT_TRUE(MayTry(u"right", kShop));
    EXPECT_FALSE(MayTry(u"right", kHome));
    EXPECT_TRUE(MayTry(u"right", kHome, kBegin + kMinute));
}

TEST_F(GuessesTest, OnlyGuessesCount) {
    for (int i = 0; i < 1000; i++) {
        ASSERT_TRUE(MayTry(u"right", kHome));
        guesses->Accept(u"ann", kHome);
    }
    // Only the first of these is charged, because the others have the same hash as the try before
    // them.
    for (int i = 0; i < 1000; i++) ASSERT_TRUE(MayTry(u"old", kHome));
    EXPECT_TRUE(MayTry(u"right", kHome));
}

}  // namespace
}  // namespace zn
