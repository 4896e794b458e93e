#include "store/blockdb/engine.h"

#include <gtest/gtest.h>

#include "store/blockdb/test_recorder.h"

namespace zntest {
namespace {

TEST(Engine, RecordsAndReadsBack) {
    TestDrives drives({3000 * kMiB});
    TestStore store(drives.count());
    ASSERT_EQ(store.Create(), kStoreOk);
    {
        TestCamera camera(store.engine, 3);
        for (int i = 0; i < 1000; i++) {
            uint32_t result = camera.Record(kStart + i * 40, 1000 + i, i % 10 == 0);
            ASSERT_EQ(result, kStoreOk) << i;
        }
    }
    BDBTableReader* reader;
    ASSERT_EQ(store.engine->OpenTableReader(u"_FRAME", 3, &reader), kStoreOk);
    ASSERT_EQ(reader->SeekTime(kStart, kReadForward), kStoreOk);
    int count = 1;
    for (; reader->ReadNext(1) == kStoreOk; count++) {
        int64_t number = 0;
        reader->GetReadNumber(&number);
        ASSERT_EQ(number, count + 1);
        ASSERT_TRUE(is_frame_whole(*reader, 3)) << number;
    }
    EXPECT_EQ(count, 1000);
    store.engine->CloseTableReader(reader);
}

}  // namespace
}  // namespace zntest
