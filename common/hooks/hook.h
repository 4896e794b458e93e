// Objects that watch keys, mouse, messages and windows of this program: derive, override IsHook and
// onHook, set the mode and call StartHook. Only programs outside the suite use them.
#pragma once

#include <map>
#include <set>

#include "common/types.h"
#include "platform/windows/hooks.h"

namespace zn {

using HINSTANCE = void*;

// All objects of a mode share one hook of the platform. No lock guards what they share, and IsHook
// and onHook run on the thread where the event happens. So use all objects on one thread, and watch
// only the events of that thread.
class ZnHook {
 public:
    enum HookMode {
        kNoHook = 0,
        kCallWnd,
        kCallWndRet,
        kCbt,
        kDebug,
        kForegroundIdle,
        kGetMsg,
        kJournalPlayback,
        kJournalRecord,
        kKeyboard,
        kLowLevelKeyboard,
        kMouse,
        kLowLevelMouse,
        kMessage,
        kShell,
        kSysMsg,
    };

    ZnHook();
    ZnHook(const ZnHook& other);  // the copy isn't started
    ZnHook& operator=(const ZnHook&) = delete;
    virtual ~ZnHook();

    // Ignored while the object is started.
    void SetHookMode(HookMode mode);
    void SetHookInstance(HINSTANCE instance);
    void SetHookThreadId(uint32_t thread);  // 0: all threads
    HookMode GetHookMode() const { return mode_; }
    HINSTANCE GetHookInstance() const { return instance_; }
    uint32_t GetHookThreadId() const { return thread_; }

    // If the mode already has its hook, the object joins it, whatever thread was set for the
    // object.
    int StartHook();
    int StopHook();
    int IsStarted() const;

 protected:
    // Called for each event that no earlier object has kept back. Returns 1 to claim the event,
    // otherwise 0. When the event is claimed, onHook is called next with `result`, so an object
    // that deletes itself here must return 0. Claimed keys and mouse events don't reach their
    // window, and what kCbt announces doesn't happen.
    virtual int IsHook(int code, Param wParam, Param lParam, int& result);
    // Called after IsHook has claimed an event. Returns 0 to keep the event from the objects that
    // come next.
    virtual int onHook(int result);

    static Param HookModeProc(HookMode mode, int code, Param wParam, Param lParam);

    template <HookMode mode>
    static Param ModeProc(int code, Param wParam, Param lParam) {
        return HookModeProc(mode, code, wParam, lParam);
    }
    static constexpr platform::HookProc CallWndProc = ModeProc<kCallWnd>;
    static constexpr platform::HookProc CallWndRetProc = ModeProc<kCallWndRet>;
    static constexpr platform::HookProc CBTProc = ModeProc<kCbt>;
    static constexpr platform::HookProc DebugProc = ModeProc<kDebug>;
    static constexpr platform::HookProc ForegroundIdleProc = ModeProc<kForegroundIdle>;
    static constexpr platform::HookProc GetMsgProc = ModeProc<kGetMsg>;
    static constexpr platform::HookProc JournalPlaybackProc = ModeProc<kJournalPlayback>;
    static constexpr platform::HookProc JournalRecordProc = ModeProc<kJournalRecord>;
    static constexpr platform::HookProc KeyboardProc = ModeProc<kKeyboard>;
    static constexpr platform::HookProc LowLevelKeyboardProc = ModeProc<kLowLevelKeyboard>;
    static constexpr platform::HookProc MouseProc = ModeProc<kMouse>;
    static constexpr platform::HookProc LowLevelMouseProc = ModeProc<kLowLevelMouse>;
    static constexpr platform::HookProc MessageProc = ModeProc<kMessage>;
    static constexpr platform::HookProc ShellProc = ModeProc<kShell>;
    static constexpr platform::HookProc SysMsgProc = ModeProc<kSysMsg>;

 private:
    struct tagHookData {
        uint32_t hook;
        std::set<ZnHook*> objects;
    };

    static void count_object();

    static int s_nRef;  // number of living objects; the map lives as long as one of them
    static std::map<HookMode, tagHookData>* s_pmpHookMode;

    HookMode mode_ = kNoHook;
    HINSTANCE instance_ = nullptr;
    uint32_t thread_ = 0;
};

}  // namespace zn
