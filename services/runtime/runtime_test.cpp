#include <gtest/gtest.h>

#include <memory>

#include "common/plugins/plugin_loader.h"
#include "platform/windows/keys.h"
#include "services/runtime/codec_loading.h"
#include "services/runtime/desktop.h"

namespace zn {
namespace {

TEST(CodecLoading, MakesAnObjectOfTheRightKindForEachCall) {
    PluginLoader all;
    ASSERT_TRUE(all.Scan(u"codec", u"dec", nullptr, 0) && all.LocCount());
    const ZNGUID type = all.Loc(0)->type_id, unknown{1, 2, 3, {}};
    EXPECT_EQ(znafLoadDecoder(u"nowhere", &type), nullptr);
    const std::unique_ptr<Decoder> first(znafLoadDecoder(u"codec", &type));
    const std::unique_ptr<Decoder> second(znafLoadDecoder(u"nowhere", &type));
    EXPECT_TRUE(first && second && first != second);
    EXPECT_EQ(znafLoadEncoder(u"codec", &unknown), nullptr);
    EXPECT_EQ(znafLoadDeintFilter(u"codec", &type), nullptr);
    EXPECT_EQ(znafLoadDecoder(nullptr, &type), nullptr);
}

TEST(HotKeys, AreKeptFromTheWindows) {
    constexpr uint32_t kAlt = platform::LLKHF_ALTDOWN;
    // Asks only the hooks of the kind WH_KEYBOARD_LL. The hot keys must be hooked in this way,
    // because the desktop leaves such keys to a program only while it has a hook of this kind.
    const auto held = [](uint32_t key, uint32_t flags) {
        const platform::KBDLLHOOKSTRUCT event{key, flags};
        return platform::windows::ask_hooks(platform::WH_KEYBOARD_LL, 0, 0,
                                            reinterpret_cast<Param>(&event)) != 0;
    };
    const uint32_t hook = hook_hot_keys(nullptr);
    const struct {
        uint32_t key, flags;
        bool held;
    } presses[] = {{0x70, 0, true},    {0x71, 0, false},   {0x09, kAlt, true}, {0x09, 0, false},
                   {'A', kAlt, false}, {0x73, kAlt, true}, {0x1B, 0, false}};
    for (const auto& press : presses)
        EXPECT_EQ(held(press.key, press.flags), press.held) << press.key;

    platform::MSG control{};
    control.message = platform::WM_KEYDOWN;
    control.wParam = platform::VK_CONTROL;
    control.keys = platform::MK_CONTROL;
    platform::windows::note_keys(control);
    EXPECT_FALSE(held(platform::VK_CONTROL, 0));
    EXPECT_TRUE(held(0x1B, 0));
    EXPECT_FALSE(held(0x73, kAlt));
    platform::windows::forget_keys();  // another program gets the release
    EXPECT_FALSE(held(0x1B, 0));
    EXPECT_TRUE(held(0x73, kAlt));
    EXPECT_EQ(unhook_hot_keys(hook), 1);
    EXPECT_FALSE(held(0x70, 0));
    EXPECT_EQ(unhook_hot_keys(0), 0);
}

}  // namespace
}  // namespace zn
