#include "store/blockdb/core/storage_order.h"

#include <gtest/gtest.h>

#include "store/blockdb/testing/test_recorder.h"

namespace zntest {
namespace {

TEST(StorageOrder, WritesPartlyFilledThenEmptyThenTheFullOneWithTheLeastRoomInHand) {
    constexpr uint64_t kFull = 1200 * kMiB, kFuller = 1190 * kMiB, kRoom = 4000 * kMiB;
    const struct {
        uint64_t limit;
        utime recorded;  // 0: nothing
    } storages[] = {{kFull, 300}, {kFuller, 200}, {kRoom, 0},
                    {kRoom, 500}, {kFull, 0},     {kRoom, 400}};
    TestDrives drives({kFull, kFuller, kRoom, kRoom, kFull, kRoom});
    BDBPartitionSet partitions;
    BDBPartitionFiles& frames = partitions.Make({kFrameTable, 0});
    BDBStorageOrder order;
    for (uint32_t i = 0; i < std::size(storages); i++) {
        const utime time = storages[i].recorded;
        if (time) {
            frames.ListOf(i)->Add({.file_id = 1,
                                   .first_number = 1,
                                   .last_number = 2,
                                   .first_time = time,
                                   .last_time = time + 10,
                                   .record_count = 2});
        }
        const std::u16string folder = TestStore::Path(static_cast<int>(i));
        fs_mak_dir(folder.c_str());
        const auto storage =
            std::make_shared<BDBStorage>(partitions, i, folder, 0, StorageLock(folder));
        order.Add(storage);
        EXPECT_EQ(order.Previous() == nullptr, i == 0);
    }
    std::vector<uint32_t> ids;
    for (const auto& storage : order.All()) ids.push_back(storage->id());
    EXPECT_EQ(ids, (std::vector<uint32_t>{5, 3, 2, 1, 0, 4}));
    EXPECT_EQ(order.Previous()->id(), 3u);  // the newest, except the current one
    EXPECT_EQ(order.FindById(77), nullptr);
}

}  // namespace
}  // namespace zntest
