#include "common/memory/buffer.h"

#include <gtest/gtest.h>

#include <climits>
#include <string>

namespace zn {
namespace {

TEST(Buffer, GrowsByItsStepAtLeast) {
    const std::string bytes(200, 'x');
    LBuf buffer(50);
    buffer.ensure_max(100);
    buffer.add_mem(bytes.data(), 80);
    EXPECT_EQ(buffer.add_mem(bytes.data(), 60), 1);
    EXPECT_EQ(buffer.get_max(), 140);
    EXPECT_EQ(buffer.add_mem(bytes.data(), 1), 1);
    EXPECT_EQ(buffer.get_max(), 190);
    EXPECT_EQ(buffer.add_mem(bytes.data(), INT_MAX) + buffer.add_mem(bytes.data(), -1), 0);
    EXPECT_EQ(buffer.ensure_max(-1), 0);
    EXPECT_EQ(buffer.get_len(), 141);
}

TEST(Buffer, ShiftsAndGivesItsBlockAway) {
    const HLBUF buffer = lbuf_create();
    lbuf_add_mem(buffer, "abcdef", 6, 0);
    EXPECT_EQ(lbuf_shift_mem(buffer, 7) + lbuf_shift_mem(buffer, 0), 0);
    EXPECT_EQ(lbuf_shift_mem(buffer, 4), 1);
    EXPECT_EQ(std::string(lbuf_ptr(buffer), lbuf_ptr(buffer) + lbuf_len(buffer)), "ef");
    uint8_t* const block = lbuf_fetch(buffer);
    EXPECT_EQ(block[1], 'f');
    EXPECT_EQ(lbuf_ptr(buffer), nullptr);
    EXPECT_EQ(lbuf_len(buffer) + lbuf_max(buffer), 0);
    lbuf_destroy(buffer);
    delete[] block;

    EXPECT_EQ(mem_compare("abc", "abd", 3), -1);
    EXPECT_EQ(mem_compare("abc", "abd", 2) + mem_compare(nullptr, "a", 1), 0);
}

}  // namespace
}  // namespace zn
