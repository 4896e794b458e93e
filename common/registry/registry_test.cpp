#include "common/registry/registry.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <string>

#include "common/registry/task_bar.h"
#include "platform/testing/test_aid.h"

namespace zn {
namespace {

constexpr HKEY kRoot = HKEY_LOCAL_MACHINE;

TEST(Registry, KeepsTypedValuesWhateverTheCaseOfTheirNames) {
    uint32_t number = 0;
    EXPECT_FALSE(get_reg_dword(kRoot, u"Software\\Test", u"Number", &number));
    EXPECT_TRUE(set_reg_dword(kRoot, u"Software\\Test", u"Number", 4'000'000'000));
    EXPECT_TRUE(get_reg_dword(kRoot, u"SOFTWARE\\test", u"number", &number));
    EXPECT_EQ(number, 4'000'000'000);
    EXPECT_FALSE(get_reg_dword(HKEY_CURRENT_USER, u"Software\\Test", u"Number", &number));

    EXPECT_TRUE(set_reg_str(kRoot, u"Software\\Test", u"../a=%/ü", u"abc"));
    char16_t text[4] = {};
    EXPECT_TRUE(get_reg_str(kRoot, u"Software\\Test", u"../A=%/Ü", text, 4));
    EXPECT_EQ(std::u16string(text), u"abc");
    EXPECT_TRUE(get_reg_str(kRoot, u"Software\\Test", u"../a=%/ü", text, 3));
    EXPECT_EQ(std::u16string(text), u"ab");

    char bytes[8];
    uint32_t size = 7;
    EXPECT_FALSE(get_reg_binary(kRoot, u"Software\\Test", u"../a=%/ü", bytes, &size));
    EXPECT_EQ(size, 8u);
    EXPECT_TRUE(get_reg_binary(kRoot, u"Software\\Test", u"../a=%/ü", bytes, &size));
    EXPECT_TRUE(set_reg_binary(kRoot, u"Software\\Test", nullptr, "\0\1", 2));
    EXPECT_FALSE(get_reg_dword(kRoot, u"Software\\Test", nullptr, &number));
    EXPECT_FALSE(get_reg_str(kRoot, u"Software\\Test", nullptr, text, 4));
}

TEST(Registry, RemovesKeysWithoutKeysBelowThem) {
    uint32_t number;
    ASSERT_TRUE(set_reg_dword(kRoot, u"a\\b\\c", u"x", 1));
    EXPECT_FALSE(remove_reg_val(kRoot, u"a", u"b"));
    EXPECT_FALSE(remove_reg_val(kRoot, u"a\\b", u"x"));
    EXPECT_FALSE(remove_reg_val(kRoot, u"a", u""));
    EXPECT_TRUE(remove_reg_val(kRoot, u"a\\b", u"c"));
    EXPECT_TRUE(remove_reg_val(kRoot, u"a", u"b"));
    EXPECT_FALSE(get_reg_dword(kRoot, u"a\\b\\c", u"x", &number));
}

// Two programs write a common value, and each one of its own, until they are killed.
TEST(Registry, SurvivesKilledWritersAndTwoAtOnce) {
    for (int round = 0; round < 20; ++round) {
        zntest::Process one("registers", {"1"}), two("registers", {"2"});
        const std::string first = one.hear(), second = two.hear();
        usleep(round * 211 % 3000);
        one.kill();
        two.kill();
        char16_t text[260];
        ASSERT_TRUE(get_reg_str(kRoot, u"shared", u"text", text));
        const std::u16string shared = text;
        EXPECT_TRUE(shared == std::u16string(200, u'1') || shared == std::u16string(200, u'2'));
        uint32_t number = 0;
        EXPECT_TRUE(get_reg_dword(kRoot, u"shared", u"1", &number));
        EXPECT_GE(number, std::stoul(first));
        EXPECT_TRUE(get_reg_dword(kRoot, u"shared", u"2", &number));
        EXPECT_GE(number, std::stoul(second));
    }
}

const zntest::Part registers("registers", [](zntest::Channel& parent) {
    const char16_t own[] = {char16_t(zntest::part_arguments()[0][0]), 0};
    const std::u16string text(200, own[0]);
    uint32_t number = 0;
    get_reg_dword(kRoot, u"shared", own, &number);
    for (bool first = true;; first = false) {
        if (!set_reg_dword(kRoot, u"shared", own, ++number)) return 1;
        if (!set_reg_str(kRoot, u"shared", u"text", text.c_str())) return 1;
        if (first) parent.say(std::to_string(number));
    }
});

TEST(TaskBar, IsAStateThatIsKept) {
    EXPECT_TRUE(ShowTrayWnd(0));
    EXPECT_FALSE(ShowTrayWnd(1));
    EXPECT_TRUE(ShowTrayWnd(1));
    SetTrayWndState(kTaskBarAutoHide);
    EXPECT_EQ(GetTrayWndState(), kTaskBarAutoHide);
}

}  // namespace
}  // namespace zn
