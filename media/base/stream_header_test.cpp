#include "media/base/stream_header.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

using namespace zn;

namespace {

// A block with three bytes of data, so that the items lie at odd addresses.
struct Block {
    std::vector<uint8_t> bytes = std::vector<uint8_t>(200, 0xEE);
    STREAMHDR* header = reinterpret_cast<STREAMHDR*>(bytes.data());

    Block() {
        SetVidStrmHdr(header, ZNGUID{1, 2, 3, {4}}, VIDDATFMT{0x1204, 0x1008}, 4, kStrmBlock,
                      kStrmForward, 63'000'000'000'000, 100, 3, 0);
    }
};

TEST(StreamHeader, LiesInMemoryAsReadersExpect) {
    Block block;
    const auto word = [&](int offset) {
        int32_t value;
        std::memcpy(&value, &block.bytes[offset], 4);
        return value;
    };
    EXPECT_EQ(word(0), 80);
    EXPECT_EQ(word(4), 0);
    EXPECT_EQ(word(8), 36);
    EXPECT_EQ(word(12), 1);
    EXPECT_EQ(word(28), 0x10081204);
    EXPECT_EQ(word(32) & 0xFFFF, 2);
    EXPECT_EQ(block.bytes[34], 0xEE);
    EXPECT_EQ(word(44), 2);
    EXPECT_EQ(word(48), 1);
    EXPECT_EQ(word(52), 0);
    EXPECT_EQ(block.header->time, 63'000'000'000'000);
    EXPECT_EQ(word(64), 100);
    EXPECT_EQ(word(68), 3);
    EXPECT_EQ(word(76), 0);

    for (const auto& [stored, kind] : {std::pair{2, 1}, {4, 2}, {8, 3}, {1, 0}, {16, 0}}) {
        SetVidStrmHdr(block.header, {}, VIDDATFMT{}, static_cast<uint8_t>(stored), kStrmBlock,
                      kStrmBackward, 0, 0, 0, 0);
        EXPECT_EQ(block.header->frame_kind, kind);
    }
    SetAudStrmHdr(block.header, {}, 16000, 1, 8, kStrmBlock, 0, 0, 0, 0);
    EXPECT_EQ(word(4), 1);
    EXPECT_EQ(word(28), 0x08013E80);
    EXPECT_EQ(block.header->direction, kStrmBackward);  // kept

    int32_t length = 7;
    EXPECT_EQ(GetStrmData(block.header, &length), nullptr);
    EXPECT_EQ(length, 7);
}

TEST(StreamHeader, FeatureItemsAreAddedAndFound) {
    Block block;
    EXPECT_EQ(GetStrmFtr(block.header), nullptr);
    EXPECT_EQ(FindStrmFtrItem(block.header, kFtrVideoLoss), 0);

    const int32_t loss = 1;
    const int64_t next = 1234567890123;
    EXPECT_EQ(AddStrmFtr(block.header, kFtrVideoLoss, &loss, 4), 1);
    EXPECT_EQ(AddStrmFtr(block.header, kFtrNextTime, &next, 8), 1);
    EXPECT_EQ(AddStrmFtr(block.header, kFtrOpaque, &next, 0), 0);
    EXPECT_EQ(block.header->features_length, 44);
    EXPECT_EQ(GetStrmFtrCnt(block.header), 2);
    EXPECT_EQ(FindStrmFtrItem(block.header, kFtrNextTime), 1);
    EXPECT_EQ(FindStrmFtrItem(block.header, kFtrOpaque), -1);

    const uint8_t* payload;
    int32_t length, offset;
    sfit type;
    ASSERT_EQ(GetStrmFtrItemByIndex(block.header, 1, &payload, &length, &type), 1);
    EXPECT_EQ(length, 8);
    EXPECT_EQ(std::memcmp(payload, &next, 8), 0);
    EXPECT_EQ(GetStrmFtrItemByIndex(block.header, 2, &payload, &length, &type), 0);

    std::vector<sfit> seen;
    for (int more = FirstStrmFtrItem(block.header, &offset);
         more && GetStrmFtrItem(block.header, offset, &payload, &length, &type);
         more = NextStrmFtrItem(block.header, &offset))
        seen.push_back(type);
    EXPECT_EQ(seen, (std::vector{kFtrVideoLoss, kFtrNextTime}));
}

// Blocks come from peers and other processes, so their lengths may be wrong.
TEST(StreamHeader, AnItemThatDoesNotFitEndsTheWalk) {
    for (const int32_t bad : {-12, -1, 5, 0x7FFFFFFF}) {
        Block block;
        const int32_t value = 1;
        AddStrmFtr(block.header, kFtrVideoLoss, &value, 4);
        auto* const features = block.bytes.data() + 80 + 3;
        reinterpret_cast<STREAMFTRITEM*>(features + 8)->length = bad;
        reinterpret_cast<STREAMFTR*>(features)->count = 0x7FFFFFFF;

        const uint8_t* payload;
        int32_t length, offset;
        sfit type;
        ASSERT_EQ(FirstStrmFtrItem(block.header, &offset), 1);
        EXPECT_EQ(GetStrmFtrItem(block.header, offset, &payload, &length, &type), 0);
        EXPECT_EQ(NextStrmFtrItem(block.header, &offset), 0);
        EXPECT_EQ(FindStrmFtrItem(block.header, kFtrRecordType), -1);
        EXPECT_EQ(GetStrmFtrItemByIndex(block.header, 9, &payload, &length, &type), 0);
    }
}

}  // namespace
