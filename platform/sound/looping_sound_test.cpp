#include "platform/sound/looping_sound.h"

#include <gtest/gtest.h>

#include <fstream>

#include "platform/testing/test_aid.h"

namespace platform {
namespace {

bool wait_for(ObjectHandle event) {
    return wait_for_objects({&event, 1}, false, 60'000).outcome == WaitResult::kSignalled;
}

std::vector<int16_t> samples_in(const std::string& path, size_t count) {
    std::vector<int16_t> samples(count);
    std::ifstream file(path, std::ios::binary);
    EXPECT_TRUE(file.read(reinterpret_cast<char*>(samples.data()), 2 * count));
    return samples;
}

// Plays once without ALSA, straight into a file, and once through ALSA, whose "file" device stands
// in for a card.
TEST(LoopingSound, BothHalvesAreHeardRoundAndRound) {
    constexpr size_t kHalf = 803;  // no multiple of the 80 frames that are played at a time
    for (const bool alsa : {false, true}) {
        const zntest::TempFolder folder;
        const std::string path = folder.path() + "/heard";
        setenv("ZORVANE_SOUND", (alsa ? "file:'" + path + "',raw" : path).c_str(), 1);
        const auto sound = LoopingSound::create({8000, 1, 8}, kHalf);
        sound->fill(0, std::vector<uint8_t>(kHalf, 0x90));
        sound->fill(1, std::vector<uint8_t>(kHalf - 3, 0x70));
        sound->set_pan(LoopingSound::kFullLeft);
        sound->play();
        for (const int half : {0, 1, 0, 1}) ASSERT_TRUE(wait_for(sound->block_played(half)));
        sound->stop();

        std::vector<int16_t> expected;
        for (size_t frame = 0; frame < 3 * kHalf; ++frame) {
            const size_t at = frame % (2 * kHalf);
            expected.push_back(at < kHalf ? 0x1000 : at < 2 * kHalf - 3 ? -0x1000 : 0);
            expected.push_back(0);
        }
        EXPECT_EQ(samples_in(path, expected.size()), expected) << alsa;
    }
    setenv("ZORVANE_SOUND", "none", 1);
}

// Each block is heard in its turn, even when the thread that fills them comes late.
TEST(LoopingSound, BlocksThatAreFilledOnItsThreadAreHeardInOrder) {
    constexpr int kBlocks = 5, kRounds = 4;
    constexpr size_t kFrames = 60;
    const zntest::TempFolder folder;
    setenv("ZORVANE_SOUND", (folder.path() + "/heard").c_str(), 1);
    const ObjectHandle done = create_event({}, true, false);
    std::unique_ptr<LoopingSound> sound;
    int16_t number = 0;
    sound = LoopingSound::create({8000, 1, 16}, 2 * kFrames, kBlocks, [&](int block) {
        EXPECT_EQ(block, number % kBlocks);
        if (number == 7) std::this_thread::sleep_for(std::chrono::milliseconds(50));
        const std::vector<int16_t> samples(kFrames, 1000 * ++number);
        sound->fill(block, {reinterpret_cast<const uint8_t*>(samples.data()), 2 * kFrames});
        if (number == kBlocks * kRounds) set_event(done);
    });
    sound->set_volume(-600);
    EXPECT_TRUE(sound->play());
    ASSERT_TRUE(wait_for(done));
    sound->stop();
    close_object(done);

    const auto heard = samples_in(folder.path() + "/heard", 2 * kFrames * kBlocks * kRounds);
    for (size_t i = 0; i < heard.size(); ++i) {
        const int block = i / (2 * kFrames);
        ASSERT_NEAR(heard[i], std::max(0, block - kBlocks + 1) * 501, block) << i;
    }
    setenv("ZORVANE_SOUND", "none", 1);
}

TEST(LoopingSound, KeepsTimeWithoutACardAndWithOneThatHasNoClock) {
    for (const char* device : {"no_such_card", "null"}) {
        setenv("ZORVANE_SOUND", device, 1);
        const auto sound = LoopingSound::create({16000, 2, 16}, 6400);
        const auto start = std::chrono::steady_clock::now();
        EXPECT_EQ(sound->play(), LoopingSound::can_play({16000, 2, 16})) << device;
        ASSERT_TRUE(wait_for(sound->block_played(1)));
        EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(200))
            << device;
    }
    setenv("ZORVANE_SOUND", "none", 1);

    EXPECT_FALSE(LoopingSound::create({16000, 2, 16}, 6402));
    EXPECT_FALSE(LoopingSound::create({16000, 0, 16}, 6400));
}

}  // namespace
}  // namespace platform
