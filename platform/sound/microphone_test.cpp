#include "platform/sound/microphone.h"

#include <gtest/gtest.h>

#include <fstream>

#include "platform/testing/test_aid.h"

namespace platform {
namespace {

constexpr SoundFormat kFormat{8000, 1, 16};

TEST(Microphone, AFileIsHeardInRealTimeAndThenSilence) {
    const zntest::TempFolder folder;
    const std::string path = folder.path() + "/speech";
    const std::vector<int16_t> speech(1500, -0x1234);
    std::ofstream(path).write(reinterpret_cast<const char*>(speech.data()), 3000);
    setenv("ZORVANE_MICROPHONE", path.c_str(), 1);

    const auto start = std::chrono::steady_clock::now();
    std::vector<uint8_t> heard(4000);  // longer than what is read in one piece
    ASSERT_TRUE(Microphone::open(kFormat, heard.size(), 5)->read(heard));
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(250));
    std::vector<uint8_t> expected(4000);
    memcpy(expected.data(), speech.data(), 3000);
    EXPECT_EQ(heard, expected);

    heard.resize(1600);
    ASSERT_TRUE(Microphone::open({8000, 1, 8}, heard.size(), 5)->read(heard));
    EXPECT_EQ(heard[1499], 0x80 - 0x13);
    EXPECT_EQ(heard[1500], 0x80);
}

TEST(Microphone, OneThatIsMissingDoesNotOpenAndOneWithoutAClockKeepsTime) {
    setenv("ZORVANE_MICROPHONE", "no_such_card", 1);
    EXPECT_FALSE(Microphone::open(kFormat, 480, 5));
    setenv("ZORVANE_MICROPHONE", "/no/such/file", 1);
    EXPECT_FALSE(Microphone::open(kFormat, 480, 5));

    setenv("ZORVANE_MICROPHONE", "null", 1);
    const auto microphone = Microphone::open(kFormat, 480, 5);
    std::vector<uint8_t> block(480);
    const auto start = std::chrono::steady_clock::now();
    // 1.5 s of sound, of which a device without a clock gives the first second at once.
    for (int i = 0; i < 50; ++i) ASSERT_TRUE(microphone->read(block));
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(300));
    EXPECT_FALSE(microphone->read({block.data(), 3}));

    microphone->cancel();
    EXPECT_FALSE(microphone->read(block));
}

}  // namespace
}  // namespace platform
