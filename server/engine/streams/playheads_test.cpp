#include "server/engine/streams/playheads.h"

#include <dlfcn.h>
#include <errno.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>

#include "common/time/utime.h"
#include "platform/testing/test_aid.h"
#include "server/engine/context/store/drive_scan.h"
#include "server/engine/context/store/recording_store.h"
#include "store/recdb/recording/writer.h"

// Reading fails, as at a lost sector, where the data consists of this byte.
static std::atomic<int> lost = -1;

extern "C" ssize_t pread(int fd, void* data, size_t size, off_t place) {
    static const auto real = reinterpret_cast<decltype(&pread)>(dlsym(RTLD_NEXT, "pread"));
    const ssize_t count = real(fd, data, size, place);
    if (lost < 0 || count < 1000) return count;
    const auto* const bytes = static_cast<const uint8_t*>(data);
    if (std::count(bytes + count - 500, bytes + count, lost) != 500) return count;
    errno = EIO;
    return -1;
}

namespace zn {
namespace {

TEST(Playheads, BehindALostKeyFramePlayingBeginsWithTheNext) {
    constexpr utime kNoon = kUnixEpoch + 20'000 * kDay + 12 * kHour;
    zntest::TempFolder folder;
    platform::set_drive({u'D', platform::DriveKind::kFixed, false, false, u"", folder.path(), 0});
    {
        DvrSvrCtx context;
        std::vector<DB_ALLOC_ITEM> drives = scan_drives();
        for (DB_ALLOC_ITEM& drive : drives) drive.in_use = drive.letter == u'D';
        ASSERT_EQ(context.store().PrepareDb(drives, 2), 0u);
        ZNBWrite* writer;
        ASSERT_EQ(context.store().engine()->CreateWriter({}, &writer, 0), 0u);
        for (int i = 0; i < 30; i++) {
            const std::vector<uint8_t> data(2000, i);
            const tagZNBFRAME frame{.time = kNoon + i,
                                    .kind = i % 10 ? kFrameDependent : kFrameKey,
                                    .data = data.data(),
                                    .length = 2000,
                                    .type = kRecContinuous};
            ASSERT_EQ(writer->WriteFrame(&frame), kStoreOk);
        }
        writer->EndSpans();

        Playheads heads(context);
        lost = 10;
        for (const auto& [from, begins] : {std::pair{5, 0}, {15, 20}, {20, 20}}) {
            EXPECT_EQ(heads.Cue(1, kNoon + from, true), 1u) << from;
            EXPECT_EQ(heads.frame(0).time - kNoon, begins) << from;
        }
        lost = -1;
    }
    platform::detach_drive(u'D');
}

}  // namespace
}  // namespace zn
