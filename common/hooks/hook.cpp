#include "common/hooks/hook.h"

#include <dlfcn.h>

namespace zn {

int ZnHook::s_nRef = 0;
std::map<ZnHook::HookMode, ZnHook::tagHookData>* ZnHook::s_pmpHookMode = nullptr;

void ZnHook::count_object() {
    if (s_nRef++ == 0) s_pmpHookMode = new std::map<HookMode, tagHookData>;
}

ZnHook::ZnHook() { count_object(); }

ZnHook::ZnHook(const ZnHook& other)
    : mode_(other.mode_), instance_(other.instance_), thread_(other.thread_) {
    count_object();
}

ZnHook::~ZnHook() {
    StopHook();
    if (--s_nRef > 0) return;
    delete s_pmpHookMode;
    s_pmpHookMode = nullptr;
}

void ZnHook::SetHookMode(HookMode mode) {
    if (!IsStarted()) mode_ = mode;
}

void ZnHook::SetHookInstance(HINSTANCE instance) {
    if (!IsStarted()) instance_ = instance;
}

void ZnHook::SetHookThreadId(uint32_t thread) {
    if (!IsStarted()) thread_ = thread;
}

int ZnHook::StartHook() {
    if (IsStarted()) return 1;
    const auto running = s_pmpHookMode->find(mode_);
    if (running != s_pmpHookMode->end()) {
        running->second.objects.insert(this);
        return 1;
    }

    struct Kind {
        int number;
        platform::HookProc procedure;
    };
    static const std::map<HookMode, Kind> kinds = {
        {kCallWnd, {platform::WH_CALLWNDPROC, CallWndProc}},
        {kCallWndRet, {platform::WH_CALLWNDPROCRET, CallWndRetProc}},
        {kCbt, {platform::WH_CBT, CBTProc}},
        {kDebug, {platform::WH_DEBUG, DebugProc}},
        {kForegroundIdle, {platform::WH_FOREGROUNDIDLE, ForegroundIdleProc}},
        {kGetMsg, {platform::WH_GETMESSAGE, GetMsgProc}},
        {kJournalPlayback, {platform::WH_JOURNALPLAYBACK, JournalPlaybackProc}},
        {kJournalRecord, {platform::WH_JOURNALRECORD, JournalRecordProc}},
        {kKeyboard, {platform::WH_KEYBOARD, KeyboardProc}},
        {kLowLevelKeyboard, {platform::WH_KEYBOARD_LL, LowLevelKeyboardProc}},
        {kMouse, {platform::WH_MOUSE, MouseProc}},
        {kLowLevelMouse, {platform::WH_MOUSE_LL, LowLevelMouseProc}},
        {kMessage, {platform::WH_MSGFILTER, MessageProc}},
        {kShell, {platform::WH_SHELL, ShellProc}},
        {kSysMsg, {platform::WH_SYSMSGFILTER, SysMsgProc}},
    };
    const auto kind = kinds.find(mode_);
    if (kind == kinds.end()) return 0;
    if (!instance_) instance_ = dlopen(nullptr, RTLD_LAZY);
    const uint32_t hook =
        platform::install_hook(kind->second.number, kind->second.procedure, thread_);
    if (!hook) return 0;
    s_pmpHookMode->insert({mode_, {hook, {this}}});
    return 1;
}

int ZnHook::StopHook() {
    if (!IsStarted()) return 1;
    tagHookData& data = s_pmpHookMode->at(mode_);
    data.objects.erase(this);
    if (data.objects.empty()) {
        platform::remove_hook(data.hook);
        s_pmpHookMode->erase(mode_);
    }
    return 1;
}

int ZnHook::IsStarted() const {
    const auto data = s_pmpHookMode->find(mode_);
    return data != s_pmpHookMode->end() && data->second.objects.contains(const_cast<ZnHook*>(this));
}

int ZnHook::IsHook(int, Param, Param, int&) { return 0; }

int ZnHook::onHook(int) { return 1; }

Param ZnHook::HookModeProc(HookMode mode, int code, Param wParam, Param lParam) {
    // Looks up each next object anew, because objects may start, stop and delete themselves and
    // others while IsHook and onHook run.
    const auto next_after = [mode](ZnHook* last) -> ZnHook* {
        if (!s_pmpHookMode) return nullptr;
        const auto data = s_pmpHookMode->find(mode);
        if (data == s_pmpHookMode->end()) return nullptr;
        const auto next = data->second.objects.upper_bound(last);
        return next == data->second.objects.end() ? nullptr : *next;
    };
    bool claimed = false;
    for (ZnHook* object = next_after(nullptr); object; object = next_after(object)) {
        int result = 0;
        if (!object->IsHook(code, wParam, lParam, result)) continue;
        claimed = true;
        if (!object->onHook(result)) return 1;
    }
    return claimed ? 1 : platform::call_next_hook(code, wParam, lParam);
}

}  // namespace zn
