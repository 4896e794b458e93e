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

// Bits of a key's lParam.
constexpr Param kAltDown = Param{1} << 29, kReleased = Param{1} << 31;

thread_local bool control_down = false;

bool leads_away(Param key, bool alt) {
    if (key == kF1 || key == kF5 || key == kLeftLogo || key == kRightLogo) return true;
    if (key == kEscape) return alt || control_down;
    return alt && (key == kTab || key == kF4 || key == kSpace);
}

Param hold_hot_keys(int code, Param key, Param flags) {
    if (key == kControl) control_down = !(flags & kReleased);
    if (code == 0 && leads_away(key, flags & kAltDown)) return 1;
    return platform::call_next_hook(code, key, flags);
}

}  // namespace

uint32_t hook_hot_keys(platform::HookProc procedure, void*) {
    control_down = false;
    return platform::install_hook(platform::WH_KEYBOARD, procedure ? procedure : hold_hot_keys, 0);
}

int unhook_hot_keys(uint32_t hook) { return hook && platform::remove_hook(hook); }

}  // namespace zn
