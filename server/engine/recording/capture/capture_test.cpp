/*
 * Tests the steps between the capture board and the encoders: time stamps, the pairing of fields
 * into pictures, the cutting of sound into seconds, and the queue of pictures. The frames, sound
 * blocks and times are made up here, so no board is needed. Planes and channels are filled with
 * different values, so that a mix-up shows in the result.
 */
#include <gmock/gmock.h>

#include "common/time/utime.h"
#include "media/base/video_formats.h"
#include "server/engine/recording/capture/field_pairs.h"
#include "server/engine/recording/capture/picture_queue.h"
#include "server/engine/recording/capture/sound_seconds.h"
#include "server/engine/recording/capture/stamps.h"

namespace zn {
namespace {

using platform::FrameDescriptor;

// A clock that falls back by 300 gives the last stamp plus one, so stamps keep rising. After a
// fall of 600, the new time is taken as it is.
static_assert(next_stamp(1000, 700) == 1001 && next_stamp(1000, 400) == 400);

TEST(FieldPairs, TwoFieldsInARowMakeAPicture) {
    constexpr SIZE kSize{704, 480};
    constexpr int kLuma = kSize.cx * kSize.cy;
    std::vector<std::vector<uint8_t>> pixels;
    const auto field = [&](bool second, uint8_t light) {
        FrameDescriptor frame{};
        frame.channel = 5;
        frame.sequence = 8 + second;
        frame.second_field = second;
        frame.full_height = true;
        // The three planes get light, light + 1 and light + 2. The outer vector may move its
        // elements as it grows, but their bytes stay where they are, so the pointers in earlier
        // frames remain good.
        for (FrameDescriptor::Plane& plane : frame.planes)
            plane = {pixels.emplace_back(kLuma / 2, light++).data(), kSize.cx};
        return frame;
    };
    const FrameDescriptor first = field(false, 10), second = field(true, 20);
    FieldPairs pairs;
    const auto paired = [&](FrameDescriptor next, int64_t after) {
        // Starts again with the first field each time, so that a refused pair leaves nothing
        // behind for the next check. The first field alone must not complete a picture.
        return pairs.Completes(first, kSize, 0) || pairs.Completes(next, kSize, after);
    };
    FrameDescriptor stray = second;
    // The first field has the number 8, so only 9 follows it in a row. With 11, fields between
    // them were lost.
    stray.sequence = 11;
    EXPECT_FALSE(paired(stray, 0));
    EXPECT_FALSE(paired(second, 100));
    ASSERT_TRUE(paired(second, 99));

    const auto picture = pairs.Join(second, kSize);
    const auto rows = [&](int plane, int width) {
        // Reads the first byte of the top two rows. The upper one must come from the first field
        // and the lower one from the second.
        return std::pair<int, int>(picture.get()[plane], picture.get()[plane + width]);
    };
    EXPECT_EQ(rows(0, 704), std::pair(10, 20));
    EXPECT_EQ(rows(kLuma, 352), std::pair(11, 21));
    EXPECT_EQ(rows(kLuma * 5 / 4, 352), std::pair(12, 22));
}

TEST(FieldPairs, DoNotCopyAPictureThatLiesInOnePiece) {
    constexpr SIZE kSize{704, 480};
    constexpr int kLuma = kSize.cx * kSize.cy;
    auto memory = std::make_shared<std::vector<uint8_t>>(kLuma * 3 / 2);
    const uint8_t* const start = memory->data();
    FrameDescriptor first{};
    first.full_height = true;
    first.owner = memory;
    FrameDescriptor second = first;
    second.sequence = second.second_field = 1;
    // The planes follow each other without gaps: they begin at 0, kLuma and kLuma * 5 / 4. In
    // each, the second field begins one row later, and both skip every other row.
    for (int plane = 0, at = 0; plane < 3; at += plane++ ? kLuma / 4 : kLuma) {
        const int width = plane ? 352 : 704;
        first.planes[plane] = {start + at, 2 * width};
        second.planes[plane] = {start + at + width, 2 * width};
    }
    FieldPairs pairs;
    ASSERT_TRUE(!pairs.Completes(first, kSize, 0) && pairs.Completes(second, kSize, 0));
    // Drops the test's own references here and in the next line. The memory then lives on only if
    // the pairs or the joined picture hold it.
    first.owner = second.owner = nullptr;
    const std::weak_ptr kept = std::exchange(memory, nullptr);
    const auto picture = pairs.Join(second, kSize);
    EXPECT_EQ(picture.get(), start);
    EXPECT_FALSE(kept.expired());
}

TEST(SoundSeconds, JitterLosesNothingAndAGapLosesOneSecond) {
    std::vector<uint8_t> block(platform::kBoardSoundBlock);
    // Puts 16 channels into the block in runs of 64 bytes, each filled with its channel's number.
    // The seconds of channel 3 must then consist of threes alone.
    for (size_t i = 0; i < block.size(); i++) block[i] = i / 64 % 16;
    SoundSeconds seconds;
    std::vector<utime> starts;
    const auto play = [&](utime from, int blocks) {
        for (int i = 0; i < blocks; i++) {
            const auto second =
                seconds.Add(block.data(), 3, from + i * 32 + (i % 31 == 30 ? 25 : 0));
            if (!second) continue;
            starts.push_back(second->start);
            EXPECT_EQ(second->samples, std::vector<uint8_t>(16000, 3));
        }
    };
    // 80 blocks have 40,960 samples: two full seconds and 8,960 samples of a third. The jump to
    // 20,000 discards that rest, and the next 32 blocks, with 16,384 samples, fill one second that
    // starts there.
    play(10'000, 80);
    play(20'000, 32);
    EXPECT_THAT(starts, testing::ElementsAre(10'000, 11'000, 20'000));
}

TEST(PictureQueue, AFullQueueRefusesAndAClosedOneRunsEmpty) {
    constexpr uint16_t kSmall = 0x1112;
    // One byte is enough, as the queue gets a bare pointer and must reckon the size from the
    // resolution.
    const auto pixels = std::make_shared<const uint8_t>();
    const size_t size = vdf_calc_size(kSmall, kCapturedYvu);
    PictureQueue queue(size * 5 / 2, size * 3);
    const auto push = [&](int camera, utime time = 0) {
        return queue.Push({.camera = camera, .time = time, .resolution = kSmall, .pixels = pixels});
    };
    EXPECT_TRUE(push(4) && push(2));
    // Two pictures fit into 2.5 sizes, a third does not.
    EXPECT_FALSE(push(3));
    EXPECT_EQ(queue.Pop()->camera, 4);
    EXPECT_TRUE(push(1));
    EXPECT_FALSE(push(3, 1 * kSecond));
    // After 3 seconds the queue may grow to its upper limit of 3 sizes. Cameras 2, 1 and 5 fill
    // that exactly, so the next push is refused again.
    EXPECT_TRUE(push(5, 3 * kSecond)) << "nobody has taken any for long";
    EXPECT_FALSE(push(3, 3 * kSecond));
    queue.Close();
    // Closing keeps what is queued: the pictures still come out in their order, and only then does
    // Pop return nothing.
    for (int camera : {2, 1, 5}) EXPECT_EQ(queue.Pop()->camera, camera);
    EXPECT_FALSE(queue.Pop());
}

}  // namespace
}  // namespace zn
