#include "services/runtime/desktop.h"

#include "platform/windows/keys.h"

namespace zn {
namespace {

using platform::Param;

bool leads_away(uint32_t key, bool alt) {
    using namespace platform;
    if (key == VK_F1 || key == VK_F5 || key == VK_LWIN || key == VK_RWIN) return true;
    if (key == VK_ESCAPE) return alt || is_key_down(VK_CONTROL);
    // Ctrl+Alt+F4 is part of the consoles' own way out.
    if (key == VK_F4) return alt && !is_key_down(VK_CONTROL);
    return alt && (key == VK_TAB || key == VK_SPACE);
}

Param hold_hot_keys(int code, Param message, Param record) {
    const auto& key = *reinterpret_cast<const platform::KBDLLHOOKSTRUCT*>(record);
    if (code == 0 && leads_away(key.vkCode, key.flags & platform::LLKHF_ALTDOWN)) return 1;
    return platform::call_next_hook(code, message, record);
}

}  // namespace

uint32_t hook_hot_keys(platform::HookProc procedure, void*) {
    return platform::install_hook(platform::WH_KEYBOARD_LL, procedure ? procedure : hold_hot_keys,
                                  0);
}

int unhook_hot_keys(uint32_t hook) { return hook && platform::remove_hook(hook); }

}  // namespace zn
