#include "client/media/sound/audio_player.h"

#include <gtest/gtest.h>

#include "common/sync/threads.h"
#include "common/time/utime.h"
#include "platform/testing/eventually.h"

namespace zn {
namespace {

constexpr utime kStart = 100 * kSecond;

struct Owner : MdProc {
    Owner() : MdProc(kProcPlayback) {}
    int GetProcType() override { return 0; }
    void ForceStop() override {}
    void onVidSync(const UCAMID&, int64_t time) override { shown = time; }
    std::atomic<int64_t> shown = 0;
};

// The pacer, the thread that shows the pictures, sleeps while it has none. New pictures wake it,
// but new sound does not. Here the first second of pictures is ready only when the third second of
// sound comes, because the grouper holds the newest two seconds back. No picture comes after that.
// So the output's thread, which finds the ready pictures first, must wake the pacer.
TEST(ProcAudPlayer, ShowsPicturesThatTheOutputFindsFirst) {
    Owner owner;
    MdAud output;
    output.Create();
    ProcAudPlayer player(owner, &output, 0);
    const auto add_sound = [&](int second) {
        struct {
            STREAMHDR header{};
            uint8_t sample = 0;
        } block;
        block.header.time = kStart + second * kSecond;
        block.header.audio = {16'000, 1, 8};
        block.header.data_length = 1;
        EXPECT_EQ(player.AddAudio(0, &block.header), kSyncTaken);
    };
    add_sound(0);
    add_sound(1);
    for (utime time = 0; time < 1500; time += 100) {
        STREAMHDR header{};
        header.time = kStart + time;
        EXPECT_EQ(player.AddVideo(0, &header), kSyncTaken);
    }
    thr_sleep_ms(100);  // the pacer has found nothing, and sleeps
    EXPECT_EQ(owner.shown, 0);
    add_sound(2);
    // On a busy PC pictures are passed over, but never the last one.
    EXPECT_TRUE(zntest::eventually([&] { return owner.shown == kStart + 900; }));
}

}  // namespace
}  // namespace zn
