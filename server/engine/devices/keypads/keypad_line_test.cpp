#include "server/engine/devices/keypads/keypad_line.h"

#include <gtest/gtest.h>

#include <cstring>

namespace zn {
namespace {

TEST(KeypadLine, NumbersLieWhereTheConsolesReadThem) {
    const std::pair<const char*, std::vector<int32_t>> cases[] = {
        {"1 2 division 4", {0x6000, 4, -1}},
        {"1 2 jog -3", {0x9000, 0, 3}},
        {"1 2 move 7 4 -9", {0xA011, 0xA00007, 4, 9}},
        {"1 2 move 7 0 0", {0xA011, 7, 0, 0}},
        {" 1  2 preset 7 12 ", {0xA031, 7, 12}},
        {"1 2 mouse -2 -5", {0xB000, 0x50, 2, 5}},
        {"1 2 left-down", {0xB001, 8}},
    };
    for (const auto& [text, expected] : cases) {
        const auto line = read_keypad_line(text);
        ASSERT_TRUE(line) << text;
        std::vector<int32_t> words(1 + line->data.size() / 4, line->command);
        std::memcpy(&words[1], line->data.data(), line->data.size());
        EXPECT_EQ(words, expected) << text;
    }
    for (const char* text : {"play", "1 2", "1 2 dance", "1 2 play 1", "1 2 camera", "1 2 camera 0",
                             "1 2 camera 3x", "1 2 zoom-in 256", "1 2 jog -2147483648"}) {
        EXPECT_FALSE(read_keypad_line(text)) << text;
    }
}

}  // namespace
}  // namespace zn
