// What a program needs to lock its desktop: the kind of system, and a hold on the keys that would
// lead away from it.
#pragma once

#include "platform/windows/hooks.h"

namespace zn {

class OSV {
 public:
    // Codes 1 to 3 are desktops on which the suite does not run any more.
    static constexpr int32_t kOtherSystem = 0;

    static void VersionCheck() { m_lOSVersion = kOtherSystem; }
    static int32_t GetVersion() { return m_lOSVersion; }

 private:
    static inline int32_t m_lOSVersion = kOtherSystem;
};

extern "C" {

// Keeps F1, F5, Alt+Tab, Alt+Esc, Alt+F4, Alt+Space, Ctrl+Esc and the two logo keys from this
// program's windows. If `procedure` is given, it decides instead: the windows don't get the keys
// for which it returns other than 0. Returns the hook, or 0.
uint32_t hook_hot_keys(platform::HookProc procedure, void* instance = nullptr);
int unhook_hot_keys(uint32_t hook);
}

}  // namespace zn
