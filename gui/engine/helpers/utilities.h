// Small classes for controls and consoles.
#pragma once

#include <compare>

#include "gui/engine/desktop.h"
#include "platform/desktop/controls/scrolling/scroll_bars.h"

namespace zn {

struct ScrlInfo : SCROLLINFO {
    explicit ScrlInfo(uint32_t mask = 0) : SCROLLINFO{sizeof(SCROLLINFO), mask, 0, 0, 0, 0, 0} {}
};

// Ordered by date and time; the weekday does not count. Comparisons answer -1, 0 or 1.
struct SysTime : SYSTEMTIME {
    SysTime(const SYSTEMTIME& time = {}) : SYSTEMTIME(time) {}
    void Empty() { *this = {}; }

    int CompareDate(const SYSTEMTIME& other) const;
    int CompareTime(const SYSTEMTIME& other) const;
    int Compare(const SYSTEMTIME& other) const;
    int IsEqualDate(const SYSTEMTIME& other) const { return CompareDate(other) == 0; }
    int IsEqualTime(const SYSTEMTIME& other) const { return CompareTime(other) == 0; }

    bool operator==(const SysTime& other) const { return Compare(other) == 0; }
    bool operator==(const SYSTEMTIME& other) const { return Compare(other) == 0; }
    std::weak_ordering operator<=>(const SysTime& other) const { return Compare(other) <=> 0; }
};

// Shows the wait cursor from Start() until the object ends.
class WaitCursor {
 public:
    explicit WaitCursor(int start = 1);
    WaitCursor(const WaitCursor&) = delete;
    WaitCursor& operator=(const WaitCursor&) = delete;
    ~WaitCursor();
    void Start();

 private:
    bool started_ = false;
};

// Keeps a window from being painted. Once unlocked, the window paints only what was invalidated
// meanwhile: redraw it if more has changed.
class LockWnd {
 public:
    explicit LockWnd(const CWnd* window, int lock = 1);
    LockWnd(const LockWnd&) = delete;
    LockWnd& operator=(const LockWnd&) = delete;
    ~LockWnd() { Unlock(); }

    void Lock();
    void Unlock();
    int IsLock() const { return locked_; }

 private:
    HWND window_;
    bool locked_ = false;
};

// The object as a T, or null when it is none.
template <class T>
T* ZnDynamicDownCast(CObject* object) {
    return dynamic_cast<T*>(object);
}

}  // namespace zn
