#include "app/common/shared/desktop_lock.h"

#include "common/ciphers/shared_keys.h"
#include "common/registry/task_bar.h"
#include "platform/files/names.h"
#include "platform/windows/keys.h"
#include "services/runtime/desktop.h"

namespace zn {
namespace {

constexpr int64_t kLongestPauseMs = 1500;
constexpr size_t kLongestWord = 254;

}  // namespace

void DesktopLock::type_key(uint32_t key, int64_t now_ms) {
    if (key == platform::VK_SHIFT) return;  // capitals count as small letters
    if (now_ms - last_key_ms_ > kLongestPauseMs || typed_.size() >= kLongestWord) typed_.clear();
    last_key_ms_ = now_ms;
    typed_ += static_cast<char16_t>(key);

    const auto is_typed = [this](const std::u16string& word) {
        return platform::compare_names(typed_, word) == 0;
    };
    const bool toggles = is_typed(shared_keys().lock_word);
    if (toggles) is_locked() ? unlock() : lock();
    if (toggles || is_typed(shared_keys().spare_word)) typed_.clear();
}

void DesktopLock::lock() {
    hook_ = hook_hot_keys(nullptr);
    if (hook_) ShowTrayWnd(0);  // only stores a state, and hides nothing
}

void DesktopLock::unlock() {
    if (!hook_ || !unhook_hot_keys(hook_)) return;
    hook_ = 0;
    ShowTrayWnd(1);
}

}  // namespace zn
