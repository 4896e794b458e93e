// Live pictures and sound for consoles on the network.
#include <gtest/gtest.h>

#include <map>

#include "config/records/network.h"
#include "services/runtime/codec_loading.h"
#include "tests/serving/served_recorder.h"

namespace zntest {
namespace {

using namespace zn;

// The decoder is new for each block and has seen nothing before it, so a picture that builds on
// earlier ones is no fair input. Sound has no resolution, hence the null pointer.
bool decodes(const Streamed& block) {
    const std::unique_ptr<Decoder> decoder(znafLoadDecoder(u"codec", &block.codec));
    uint16_t resolution = block.resolution;
    return decoder && decoder->Create() &&
           decoder->Decode(block.data.data(), block.data.size(),
                           block.sound ? nullptr : &resolution, nullptr);
}

TEST(Live, ConsolesShareEachPictureAndBeginWithAWholeOne) {
    ServedRecorder recorder(2);
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    const Peer console = recorder.LogIn();
    Peer first = recorder.OpenMedia(console, 1), second = recorder.OpenMedia(console, 1);
    first.AskMedia(0x10003, range(0b10));
    std::map<utime, Bytes> pictures;
    const auto take = [&](Peer& peer) {
        const Streamed block = peer.NextStreamed().value();
        EXPECT_EQ(block.camera, 1);
        EXPECT_EQ(block.direction, 1);
        // `emplace` keeps the entry that is already there. So the second console to bring a time
        // is compared with the first one's bytes, and a new time only with itself.
        EXPECT_EQ(block.data, pictures.emplace(block.time, block.data).first->second);
        return block;
    };
    const Streamed whole = take(first);
    EXPECT_EQ(whole.kind, 1);
    EXPECT_TRUE(decodes(whole));
    // This stops after a picture of another kind than 1, so the second console joins between two
    // whole pictures and must still begin with a whole one.
    while (take(first).kind == 1) {
    }
    second.AskMedia(0x10003, range(0b10));
    const Streamed begun = take(second);
    EXPECT_EQ(begun.kind, 1);
    // The first console reads on until it has reached the second one's beginning. From there both
    // walk through the same times.
    while (take(first).time < begun.time) {
    }
    pictures.clear();
    constexpr size_t kRounds = 20;
    for (size_t i = 0; i < kRounds; ++i) take(first), take(second);
    // If the two shared no pictures, 20 rounds would leave 40 times in the map. Shared ones leave
    // about 20.
    EXPECT_LT(pictures.size(), 2 * kRounds);

    // Nothing follows the answer to a stop.
    first.AskMedia(0x10004, Bytes().u64(0b10));
    // Pictures that came before the answer are allowed and dropped here. The second console then
    // reads on for three ticks, which gives a late picture time to come. The next request would
    // collect it in `unasked`.
    first.unasked.clear();
    for (const utime stopped = now(); take(second).time < stopped + 3 * kTick;) {
    }
    first.AskMedia(0x10000);
    EXPECT_TRUE(first.unasked.empty());
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
}

TEST(Live, StreamSettingsLimitRateAndSizeAndSoundComesBySeconds) {
    ServedRecorder recorder;
    recorder.Change<cfgSET_NETSTREAM>([](cfgSET_NETSTREAM& streams) {
        streams.items[0] = {
            .bUse = 1, .uFrameRate = 2, .vrfResolution = 0x1114, .vqtQuality = 0x2103};
    });
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    const Peer console = recorder.LogIn();
    Peer live = recorder.OpenMedia(console, 1), other = recorder.OpenMedia(console, 1);
    // Only `live` asks for sound. `other` plays the same camera without asking, and must get none.
    live.Send(packet(kMedia, 0x1000A, Bytes().u64(1)));
    for (Peer* const peer : {&live, &other}) peer->AskMedia(0x10003, range(1));
    std::vector<utime> times;
    for (int sounds = 0; times.size() < 6 || sounds < 2;) {
        const Streamed block = live.NextStreamed().value();
        if (block.sound) {
            EXPECT_NEAR(block.data.size(), 1625, 65);
            EXPECT_TRUE(decodes(block));
            ++sounds;
        } else {
            EXPECT_EQ(block.resolution, 0x1114);
            times.push_back(block.time);
        }
    }
    // Two pictures a second are 500 apart. Six pictures span five gaps, so 2500, less 125 of
    // tolerance.
    EXPECT_GE(times[5] - times[0], 5 * 500 - 125);
    for (int i = 0; i < 5; ++i) EXPECT_FALSE(other.NextStreamed().value().sound);
    EXPECT_EQ(recorder.Stop(), 0) << recorder.output();
}

}  // namespace
}  // namespace zntest
