// A window of the window system: it shows the picture of a top-level window, and posts to that
// window what the user does. It lives on the main thread.
#pragma once

#include <QBackingStore>
#include <QScreen>
#include <QSinglePointEvent>
#include <QTimer>
#include <QWindow>
#include <atomic>

#include "platform/desktop/host/host.h"

namespace platform {

// Reckons the scale between a program's pixels and the window system's. With a monitor that is
// smaller than the smallest frame of a console everything is drawn smaller, because buttons would
// otherwise cover each other. Called when monitors change; true when the scale has changed.
bool renew_scale();
int to_qt(int pixels);
int from_qt(int pixels);  // to_qt() turns the result back into `pixels`

inline QRect to_qt(const RECT& r) {
    return {to_qt(r.left), to_qt(r.top), to_qt(width_of(r)), to_qt(height_of(r))};
}
inline POINT from_qt(const QPoint& p) { return {from_qt(p.x()), from_qt(p.y())}; }
inline RECT from_qt(const QRect& r) {
    return moved({0, 0, from_qt(r.width()), from_qt(r.height())}, from_qt(r.topLeft()));
}

// The part of a monitor that the desktop's bars leave free, as far as window managers tell it. Some
// know it only for the first monitor. Others subtract a bar on one monitor from every monitor.
QRect free_room(const QScreen& screen);

// The window system carries out a request in several steps. The program is not told of each step,
// but of the state that holds after this pause.
constexpr int kSettlingTime = 80;  // ms

class ScreenWindow : public QWindow {
 public:
    ScreenWindow(const desktop::HostWindow& wanted, QWindow* owner,
                 const std::atomic<bool>& blocked);

    HWND number() const { return wanted_.window; }
    void follow(const desktop::HostWindow& wanted);
    void follow_scale();
    void settle() { settling_.start(); }  // tells the program after a pause where the window lies
    void present(const QRegion& region);
    void present_drawn(const QRegion& region);  // in pixels of the program's picture
    void follow_caret(const QRect& on_screen);
    void tell(desktop::HostEvent event, Param wParam = 0, Param lParam = 0) const;

 protected:
    bool event(QEvent* event) override;

 private:
    bool fills_free_room() const;
    Qt::WindowFlags wanted_flags() const;
    Qt::WindowStates wanted_states() const;
    int least_width() const;
    void take_place();
    void tell_changes();
    bool pass_input(QEvent* event);
    void pass_pointer();
    void pass_mouse(uint32_t message, const QSinglePointEvent& event, int turn = 0);
    void pass_key(const QKeyEvent& event);
    void pass_text(const QInputMethodEvent& event);
    bool takes_method() const;

    desktop::HostWindow wanted_;  // as the program knows it
    // Whether the window is maximised, by the program or by the window manager. It then fills all
    // free room of its monitor.
    bool maximised_ = false;
    bool asked_minimised_;
    const std::atomic<bool>& blocked_;
    QBackingStore store_{this};
    QTimer settling_;
    QRect caret_;  // in the window; empty where no text is typed
    int wheel_rest_ = 0;
};

}  // namespace platform
