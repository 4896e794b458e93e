#include "services/runtime/desktop.h"

namespace zn {
namespace {

using platform::Param;

enum Key : Param {
    kTab = 0x09,
    kControl = 0x11,
    kEscape = 0x1B,
    kSpace = 0x20,
    kLeftLogo = 0x5B,
    kRightLogo = 0x5C,
    kF1 = 0x70,
    kF4 = 0x73,
    kF5 = 0x74,
};

thread_local bool control_down = false;

bool leads_away(Param key, bool alt) {
    if (key == kF1 || key == kF5 || key == kLeftLogo || key == kRightLogo) return true;
    if (key == kEscape) return alt || control_down;
    // Ctrl+Alt+F4 is part of the consoles' own way out.
    if (key == kF4) return alt && !control_down;
    return alt && (key == kTab || key == kSpace);
}

Param hold_hot_keys(int code, Param message, Param record) {
    const auto& key = *reinterpret_cast<const platform::KBDLLHOOKSTRUCT*>(record);
    if (key.vkCode == kControl) control_down = !(key.flags & platform::LLKHF_UP);
    if (code == 0 && leads_away(key.vkCode, key.flags & platform::LLKHF_ALTDOWN)) return 1;
    return platform::call_next_hook(code, message, record);
}

}  // namespace

uint32_t hook_hot_keys(platform::HookProc procedure, void*) {
    control_down = false;
    return platform::install_hook(platform::WH_KEYBOARD_LL, procedure ? procedure : hold_hot_keys,
                                  0);
}

int unhook_hot_keys(uint32_t hook) { return hook && platform::remove_hook(hook); }

}  // namespace zn
