#include "client/media/decoding/frame_buffer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>

#include "media/base/video_formats.h"
#include "media/image/watermark.h"
#include "media/records/codec_types.h"

namespace zn {
namespace {

// Frames without a codec are their own pictures.
class FrameBufTest : public testing::Test {
 protected:
    struct {
        STREAMHDR header{};
        uint8_t data[20] = {1, 2, 3, 4};
    } block_;

    FrameBufTest() {
        block_.header.video = {0x1111, kDecodedYvu};
        block_.header.data_length = sizeof block_.data;
    }

    bool add(int camera, utime time, bool key) {
        block_.header.time = time;
        block_.header.frame_kind = key ? 1 : 2;
        if (frames_.AddFrame(camera, &block_.header) != 0) return false;
        frames_.AddTime(camera, &block_.header);
        return true;
    }

    // All pictures that are ready, as camera@time.
    std::string pictures() {
        std::string all;
        while (const auto* entry = frames_.Front()) {
            if (!entry->picture) frames_.Decode(entry->camera, entry->time);
            if (!frames_.Front() || !frames_.Front()->picture) break;
            all += std::to_string(frames_.Front()->camera) + "@" +
                   std::to_string(frames_.Front()->time) + " ";
            frames_.Release(-1);
        }
        return all;
    }

    FrameBuf frames_;
};

TEST_F(FrameBufTest, ForwardsItBeginsAtAKeyFrameAndShowsFromThePositionOn) {
    frames_.SetPos(30, 1);
    EXPECT_FALSE(add(0, 5, false) || add(32, 5, true));
    add(1, 10, true), add(1, 20, false);
    EXPECT_FALSE(frames_.Decode(1));
    add(1, 30, false), add(1, 40, false), add(0, 30, true);
    EXPECT_EQ(pictures(), "0@30 1@30 1@40 ");
    EXPECT_EQ(frames_.QueuedFrames(), 0);
    add(1, 900, true), add(1, 50, true);
    EXPECT_EQ(pictures(), "1@50 ");
    frames_.SetPos(0, 1);
    EXPECT_FALSE(add(1, 50, false));
}

TEST_F(FrameBufTest, SkipToKeepsOnePictureOfEachCameraAndTheFramesThatItNeeds) {
    for (int time = 10; time < 40; ++time) add(0, time, time % 10 == 0);
    add(1, 12, true), add(1, 13, false), add(2, 38, true);
    frames_.SkipTo(36);
    EXPECT_EQ(frames_.CamFrames(0), 10);
    EXPECT_EQ(pictures(), "1@13 0@36 0@37 0@38 2@38 0@39 ");
}

TEST_F(FrameBufTest, BackwardsAGroupWaitsForItsKeyFrame) {
    frames_.SetDir(0, 1);
    std::string expected = "2@40 ";
    for (int time = 40; time > 0; --time) {
        add(1, time, time == 1);
        expected += "1@" + std::to_string(time) + " ";
        if (time > 1) {
            ASSERT_EQ(pictures(), "");
        }
    }
    add(2, 40, true);
    EXPECT_EQ(pictures(), expected);

    block_.header.codec = {
        0xA255005A, 0xEE37, 0x4384, {0xBF, 0x7A, 0x1B, 0x57, 0x9B, 0x74, 0xD5, 0x86}};
    EXPECT_FALSE(add(1, 9, false));
    EXPECT_TRUE(add(1, 8, true));
}

TEST_F(FrameBufTest, AFrameThatNobodyDecodesLosesItsPlace) {
    block_.header.codec = {1, 2, 3, {4}};
    add(0, 10, true);
    EXPECT_FALSE(frames_.Decode(0));
    EXPECT_EQ(frames_.EntryCount() + frames_.QueuedFrames(), 0);
}

TEST_F(FrameBufTest, WatermarksAreCheckedAndCutOff) {
    block_.header.watermark = 1;
    WmarkImg(block_.data, 4, block_.data + 4);
    add(0, 10, true);
    block_.data[0] = 9;
    add(0, 20, true);
    frames_.Decode(0);
    std::vector<uint8_t> whole{1, 2, 3, 4};
    whole.resize(vdf_calc_size(block_.header.video));
    EXPECT_EQ(*frames_.Entry(0)->picture->data, whole);
    EXPECT_FALSE(frames_.Entry(0)->picture->damaged);
    EXPECT_TRUE(frames_.Entry(1)->picture->damaged);
    block_.header.data_length = 16;
    EXPECT_FALSE(add(0, 30, true));
}

TEST_F(FrameBufTest, APictureIsAsGenuineAsAllFramesThatItIsDrawnFrom) {
    // Frames: K is a key frame, P needs the frames before it. Both have a watermark; k and p are
    // the same without one. "!" follows a frame whose watermark is broken. Pictures: M has a
    // watermark, D is damaged, - is neither.
    struct {
        const char *frames, *pictures;
    } const cases[] = {{"KPPKP", "MMMMM"}, {"K!PPKP", "DDDMM"}, {"KP!PKP", "MDDMM"},
                       {"kPPKP", "---MM"}, {"KpPKP", "M--MM"},  {"kP!PKP", "-DDMM"}};
    for (const bool forward : {true, false}) {
        for (const auto& [sequence, expected] : cases) {
            SCOPED_TRACE(sequence);
            frames_.Reset();
            frames_.SetDir(forward, 1);
            std::vector<std::string> frames;
            for (const char* at = sequence; *at; ++at) {
                *at == '!' ? void(frames.back() += '!') : void(frames.push_back({*at}));
            }
            for (size_t i = 0; i < frames.size(); ++i) {
                const size_t n = forward ? i : frames.size() - 1 - i;
                const char kind = frames[n][0];
                block_.header.watermark = kind < 'a';
                WmarkImg(block_.data, 4, block_.data + 4);
                block_.data[4] ^= frames[n].size() - 1;
                add(0, 10 + n, (kind | 0x20) == 'k');
            }
            std::string pictures;
            for (; frames_.Front(); frames_.Release(0)) {
                if (!frames_.Front()->picture) frames_.Decode(0, frames_.Front()->time);
                const BufFrame& picture = *frames_.Front()->picture;
                pictures += picture.damaged ? 'D' : picture.watermarked ? 'M' : '-';
            }
            if (!forward) std::ranges::reverse(pictures);
            EXPECT_EQ(pictures, expected);
        }
    }
}

}  // namespace
}  // namespace zn
