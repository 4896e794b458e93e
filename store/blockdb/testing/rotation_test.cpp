// Fills the drives, goes on recording, and checks what is left.
//
// ./test records 4 GB from four cameras. This records 40 GB from sixteen:
//     ZN_ROTATION=16,40 bin/znbdb_test --gtest_filter='Rotation.*'
#include <gtest/gtest.h>

#include <algorithm>

#include "platform/text/scan.h"
#include "store/blockdb/testing/test_recorder.h"
#include "store/blockdb/timeline/timeline_file.h"

namespace zntest {
namespace {

struct Span {
    utime start = 0, end = 0;
};

// What the camera's frames cover, read from the first to the last.
Span read_frames(BDBEngine* engine, uint32_t channel, utime step) {
    Span span;
    BDBTableReader* reader;
    engine->OpenTableReader(u"_FRAME", channel, &reader);
    EXPECT_EQ(reader->SeekTime(1, kReadForward), kStoreOk);
    reader->GetReadTime(&span.start);
    utime expected = span.start, time = 0;
    do {
        reader->GetReadTime(&time);
        EXPECT_EQ(time, expected);
        if (time != expected) break;
        EXPECT_TRUE(is_frame_whole(*reader, channel));
        expected += step;
    } while (reader->ReadNext(1) == kStoreOk);
    span.end = time;
    engine->CloseTableReader(reader);
    return span;
}

// What the timelines cover, which must be without a gap.
Span read_timelines(const TestStore& store, int drives, uint32_t channel, utime step) {
    std::vector<tagEXTTLItem> all;
    for (int drive = 0; drive < drives; drive++) {
        std::vector<tagEXTTLItem> items;
        EXPECT_EQ(read_timeline(store.Path(drive), channel, &items), TimelineState::kRead);
        all.insert(all.end(), items.begin(), items.end());
    }
    std::ranges::sort(all, {}, &tagEXTTLItem::start);
    for (size_t i = 1; i < all.size(); i++) EXPECT_EQ(all[i].start, all[i - 1].end + step);
    return all.empty() ? Span() : Span{all.front().start, all.back().end};
}

TEST(Rotation, KeepsTheNewestWithoutAGap) {
    int cameras = 4, gigabytes = 4;
    if (const char* wanted = getenv("ZN_ROTATION")) {
        platform::scan(wanted, "%d,%d", &cameras, &gigabytes);
    }
    constexpr uint32_t kFrame = 128 * 1024;
    constexpr utime kStep = 40;
    const int frames = static_cast<int>(gigabytes * 1024 * kMiB / kFrame / cameras);

    TestDrives drives({2048 * kMiB, 2048 * kMiB});
    TestStore store(drives.count());
    ASSERT_EQ(store.Create(), kStoreOk);
    std::vector<std::unique_ptr<TestCamera>> all;
    for (int i = 0; i < cameras; i++) all.push_back(std::make_unique<TestCamera>(store.engine, i));
    for (int frame = 0; frame < frames; frame++) {
        for (auto& camera : all) {
            const uint32_t result = camera->Record(kStart + frame * kStep, kFrame, frame % 25 == 0);
            ASSERT_TRUE(result == kStoreOk || result == kStoreNewFile) << result;
        }
    }
    all.clear();
    for (int i = 0; i < drives.count(); i++) wait_for_drive(storage_at(store.engine, i));

    int64_t used, events;
    store.engine->GetUsedSize(used, events);
    // Of each drive's 2048 MiB, 1130 stay free, so recordings may fill 918. Overwriting deletes
    // files of up to 64 MiB until at least 64 of the 918 are free. So in the end, almost 128 may be
    // free.
    EXPECT_GT(used, static_cast<int64_t>(2 * (918 - 64 - 64) * kMiB));
    for (int i = 0; i < cameras; i++) {
        SCOPED_TRACE("camera " + std::to_string(i));
        const Span recorded = read_frames(store.engine, i, kStep);
        EXPECT_EQ(recorded.end, kStart + (frames - 1) * kStep);
        // The cameras may differ by the length of one file, but no more.
        const utime kept = recorded.end - recorded.start + kStep;
        EXPECT_GT(kept * kFrame / kStep, used / cameras - int64_t(64 * kMiB));
        const Span known = read_timelines(store, drives.count(), i, kStep);
        EXPECT_EQ(known.start, recorded.start);
        EXPECT_EQ(known.end, recorded.end);
    }
}

}  // namespace
}  // namespace zntest
