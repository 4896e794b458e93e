#include "store/blockdb/files/file_list.h"

#include <gtest/gtest.h>

namespace zn {
namespace {

TableFileDesc file(uint32_t id, int64_t first_number, utime first, utime last) {
    return {.file_id = id,
            .first_number = first_number,
            .last_number = first_number + 9,
            .first_time = first,
            .last_time = last,
            .record_count = 10,
            .file_size = 1000};
}

// Recording went from storage 1 to storage 2 and back; file 3 never got a record.
class FileLists : public testing::Test {
 protected:
    FileLists() {
        files_.ListOf(1)->Add(file(1, 1, 100, 190));
        files_.ListOf(1)->Add(file(2, 11, 200, 290));
        files_.ListOf(2)->Add({.file_id = 3});
        files_.ListOf(2)->Add(file(4, 21, 400, 490));
        files_.ListOf(1)->Add(file(5, 31, 500, 590));
    }
    static uint32_t IdOf(const std::optional<BDBPartitionFiles::File>& found) {
        return found ? found->desc.file_id : 0;
    }
    BDBPartitionFiles files_{{kFrameTable, 0}};
};

TEST_F(FileLists, FindTheFileInTheDirectionOfTravel) {
    const struct {
        utime time;
        uint32_t forward, backward;
    } cases[] = {{50, 1, 0},  {100, 1, 1}, {195, 2, 1}, {290, 2, 2},
                 {300, 4, 2}, {450, 4, 4}, {495, 5, 4}, {600, 0, 5}};
    for (const auto& c : cases) {
        EXPECT_EQ(IdOf(files_.FindByTime(c.time, true)), c.forward) << c.time;
        EXPECT_EQ(IdOf(files_.FindByTime(c.time, false)), c.backward) << c.time;
    }
    EXPECT_EQ(IdOf(files_.FindByNumber(25, 0)), 4u);
    EXPECT_EQ(IdOf(files_.FindByNumber(41, 0)), 0u);
    EXPECT_EQ(files_.LastNumber(), 40);
    EXPECT_EQ(BDBPartitionFiles({kFrameTable, 1}).LastNumber(), 0);
}

TEST_F(FileLists, FollowEachOtherAcrossStorages) {
    std::vector<uint32_t> seen;
    auto next = files_.FindByTime(0, true);
    for (; next; next = files_.Neighbour(*next, true)) seen.push_back(IdOf(next));
    next = files_.FindByTime(999, false);
    while ((next = files_.Neighbour(*next, false))) seen.push_back(IdOf(next));
    EXPECT_EQ(seen, (std::vector<uint32_t>{1, 2, 4, 5, 4, 2, 1}));
    EXPECT_EQ(files_.StartOnStorage(*files_.FindByTime(550, true)), 500);
    EXPECT_EQ(files_.StartOnStorage(*files_.FindByTime(250, true)), 100);
}

TEST_F(FileLists, KeepAFileThatIsHeld) {
    auto list = files_.ListOf(1);
    EXPECT_EQ(list->total_size(), 3000);
    EXPECT_FALSE(list->Add(file(1, 77, 7, 7)));
    EXPECT_TRUE(list->Hold(1));
    EXPECT_FALSE(list->Hold(1));
    EXPECT_FALSE(list->Take(1));
    EXPECT_FALSE(list->NextToGo());
    EXPECT_EQ(list->FirstNotHeld()->file_id, 2u);
    list->LetGo(1);
    EXPECT_EQ(list->NextToGo()->file_id, 1u);
    EXPECT_TRUE(list->Take(1));
    EXPECT_EQ(list->total_size(), 2000);
    EXPECT_EQ(list->FirstTime(), 200);
}

}  // namespace
}  // namespace zn
