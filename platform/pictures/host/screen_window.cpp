#include "platform/pictures/host/screen_window.h"

#include <QCursor>
#include <QGuiApplication>
#include <QInputMethod>
#include <QLocale>
#include <QPainter>
#include <utility>

#include "platform/drawing/picture.h"
#include "platform/pictures/host/keys.h"

namespace platform {
namespace {

constexpr double kLeastWidth = 1280, kLeastHeight = 720;  // of a console

double scale = 1;  // used only on the main thread

// At least one pixel wide and high, because the window system has no empty windows.
QRect geometry_of(const RECT& rect) {
    const QRect place = to_qt(rect);
    return {place.topLeft(), place.size().expandedTo({1, 1})};
}

uint32_t press_of(Qt::MouseButton button) {
    return button == Qt::LeftButton     ? WM_LBUTTONDOWN
           : button == Qt::RightButton  ? WM_RBUTTONDOWN
           : button == Qt::MiddleButton ? WM_MBUTTONDOWN
                                        : 0;
}

}  // namespace

bool renew_scale() {
    double now = 1;
    for (const QScreen* const screen : QGuiApplication::screens()) {
        const QSize size = screen->size();
        if (!size.isEmpty())
            now = std::min({now, size.width() / kLeastWidth, size.height() / kLeastHeight});
    }
    return std::exchange(scale, now) != now;
}

int to_qt(int pixels) { return qRound(pixels * scale); }
int from_qt(int pixels) { return qRound(pixels / scale); }

QRect free_room(const QScreen& screen) {
    const QRect room = screen.availableGeometry();
    return room.isEmpty() ? screen.geometry() : room;
}

ScreenWindow::ScreenWindow(const desktop::HostWindow& wanted, QWindow* owner,
                           const std::atomic<bool>& blocked)
    : wanted_(wanted), asked_minimised_(wanted.minimised), blocked_(blocked) {
    settling_.setSingleShot(true);
    settling_.setInterval(kSettlingTime);
    settling_.callOnTimeout([this] { tell_changes(); });
    setProperty("_q_showWithoutActivating", true);  // the program says when it wants the keys
    setFlags(wanted_flags());
    setTransientParent(owner);
    setMinimumWidth(least_width());
    take_place();
    setTitle(QString::fromStdU16String(wanted.title));
    maximised_ = fills_free_room();
    setWindowStates(wanted_states());
    setVisible(true);
}

Qt::WindowFlags ScreenWindow::wanted_flags() const {
    if (wanted_.passive)
        return Qt::ToolTip | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus;
    const Qt::WindowFlags flags =
        (wanted_.owner ? Qt::Dialog : Qt::Window) | Qt::FramelessWindowHint;
    return wanted_.topmost ? flags | Qt::WindowStaysOnTopHint : flags;
}

// Whether the program gives the window all free room of the monitor that it is on. Then the window
// manager is asked to maximise it.
bool ScreenWindow::fills_free_room() const {
    const QScreen* const screen = QGuiApplication::screenAt(geometry().center());
    return !wanted_.passive && !wanted_.owner && !wanted_.topmost && screen &&
           free_room(*screen) == to_qt(wanted_.rect);
}

// Only a window that is called full screen may cover the desktop's bars.
Qt::WindowStates ScreenWindow::wanted_states() const {
    const QRect rect = to_qt(wanted_.rect);
    const QScreen* screen = QGuiApplication::screenAt(rect.center());
    Qt::WindowStates states;
    states.setFlag(Qt::WindowFullScreen, wanted_.topmost && screen && screen->geometry() == rect);
    states.setFlag(Qt::WindowMaximized, maximised_);
    states.setFlag(Qt::WindowMinimized, wanted_.minimised);
    return states;
}

// Desktops give a window half the screen when the user drags it to the edge. That is too narrow for
// a console: its buttons would cover each other.
int ScreenWindow::least_width() const {
    return std::min(to_qt(kLeastWidth), free_room(*screen()).width());
}

void ScreenWindow::take_place() {
    const QRect place = geometry_of(wanted_.rect);
    setMinimumWidth(std::min(minimumWidth(), place.width()));
    setGeometry(place);
}

void ScreenWindow::follow(const desktop::HostWindow& wanted) {
    const Qt::WindowStates states_before = wanted_states();
    const desktop::HostWindow before = std::exchange(wanted_, wanted);
    // Heeds `minimised` only when the program has changed it. The same value as before is no wish:
    // the program may not know yet that the user has minimised the window, or brought it back.
    if (std::exchange(asked_minimised_, wanted.minimised) == wanted.minimised)
        wanted_.minimised = before.minimised;
    if (wanted.title != before.title) setTitle(QString::fromStdU16String(wanted.title));
    if (wanted.topmost && !before.topmost) setFlags(wanted_flags());
    const bool placed = wanted.rect != before.rect;
    if (placed) maximised_ = fills_free_room();
    // A maximised window can't be moved, so that state is taken back first. Some window managers
    // maximise windows unasked.
    if (wanted_states() != states_before || (placed && windowStates() & Qt::WindowMaximized))
        setWindowStates(wanted_states());
    // The topmost flag is taken away only after the full screen has ended. When that ends, window
    // managers put the window back above all others. Only a flag that is taken away afterwards
    // brings it down from there.
    if (!wanted.topmost && before.topmost) setFlags(wanted_flags());
    if (placed && !(wanted_states() & (Qt::WindowFullScreen | Qt::WindowMaximized))) take_place();
    // No event comes for a window that stays maximised, so its place is looked at here.
    if (settling_.isActive() || (placed && maximised_)) settling_.start();
}

// Gives the window the size that the program wants in the new scale. The program is told only if
// the window system makes something else of it.
void ScreenWindow::follow_scale() {
    setMinimumWidth(least_width());
    // Asks again for the same states: until now the window may have been too large to be maximised.
    setWindowStates(wanted_states());
    if (!(wanted_states() & (Qt::WindowFullScreen | Qt::WindowMaximized))) take_place();
    settling_.start();
    present(QRect({}, size()));
}

void ScreenWindow::present_drawn(const QRegion& region) {
    if (scale == 1) return present(region);
    QRegion scaled;
    for (const QRect& part : region) {
        const QRectF exact(part.x() * scale, part.y() * scale, part.width() * scale,
                           part.height() * scale);
        scaled += exact.toAlignedRect().adjusted(-1, -1, 1, 1);  // smooth edges reach further
    }
    present(scaled);
}

void ScreenWindow::present(const QRegion& region) {
    if (!isExposed()) return;
    QRegion changed = region & QRect({}, size());
    if (store_.size() != size()) {
        store_.resize(size());
        changed = QRect({}, size());
    }
    if (changed.isEmpty()) return;
    store_.beginPaint(changed);
    {
        const Picture& picture = *wanted_.picture;
        QPainter painter(store_.paintDevice());
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.setRenderHint(QPainter::SmoothPixmapTransform);
        // Qt enlarges the picture where the desktop wants that, but never makes it smaller.
        const qreal ratio = store_.paintDevice()->devicePixelRatio();
        if (ratio < 1) painter.scale(ratio, ratio);
        const QRect drawn({}, QSize(to_qt(picture.width()), to_qt(picture.height())));
        const std::lock_guard hold(picture.lock());
        const QImage image(reinterpret_cast<const uchar*>(picture.row(0)), picture.width(),
                           picture.height(), QImage::Format_RGB32);
        for (const QRect& part : changed - drawn) painter.fillRect(part, Qt::black);
        for (const QRect& part : changed& drawn) {
            painter.drawImage(
                QRectF(part), image,
                {part.x() / scale, part.y() / scale, part.width() / scale, part.height() / scale});
        }
    }
    store_.endPaint();
    store_.flush(changed);
}

void ScreenWindow::tell(desktop::HostEvent event, Param wParam, Param lParam) const {
    post_input({number(), event, wParam, lParam, nullptr});
}

void ScreenWindow::tell_changes() {
    const bool minimised = windowStates() & Qt::WindowMinimized;
    if (std::exchange(wanted_.minimised, minimised) != minimised) {
        tell(minimised ? desktop::kHostMinimised : desktop::kHostRestored);
    }
    if (minimised || geometry() == geometry_of(wanted_.rect)) return;
    wanted_.rect = from_qt(geometry());
    maximised_ = windowStates() & Qt::WindowMaximized;
    tell(desktop::kHostPlaced, make_param(wanted_.rect.left, wanted_.rect.top),
         make_param(width_of(wanted_.rect), height_of(wanted_.rect)));
    if (!blocked_) pass_pointer();  // something else may lie under the pointer now
}

void ScreenWindow::pass_pointer() {
    const uint32_t keys =
        flags_of(QGuiApplication::keyboardModifiers(), QGuiApplication::mouseButtons());
    post_input(desktop::mouse_input(number(), WM_MOUSEMOVE, from_qt(QCursor::pos()), keys));
}

bool ScreenWindow::event(QEvent* event) {
    switch (event->type()) {
        case QEvent::Expose:
            present(QRect({}, size()));
            return true;
        case QEvent::Move:
        case QEvent::Resize:
        case QEvent::WindowStateChange:
            settling_.start();
            break;
        case QEvent::Close:
            if (!blocked_) tell(desktop::kHostClose);
            event->ignore();
            return true;
        case QEvent::InputMethodQuery:  // without an answer, dead keys type nothing
            static_cast<QInputMethodQueryEvent*>(event)->setValue(Qt::ImEnabled, takes_method());
            static_cast<QInputMethodQueryEvent*>(event)->setValue(Qt::ImCursorRectangle, caret_);
            return true;
        default:
            if (!blocked_ && pass_input(event)) return true;
    }
    return QWindow::event(event);
}

// Leaves out Qt's double clicks, which come in addition to the presses: platform::desktop
// recognises double clicks itself.
bool ScreenWindow::pass_input(QEvent* event) {
    switch (event->type()) {
        case QEvent::MouseMove:
        case QEvent::Enter:
            pass_mouse(WM_MOUSEMOVE, *static_cast<QSinglePointEvent*>(event));
            return true;
        case QEvent::Leave:
            pass_pointer();
            return true;
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonRelease: {
            const auto& mouse = *static_cast<QMouseEvent*>(event);
            if (const uint32_t press = press_of(mouse.button()))
                pass_mouse(press + mouse.isEndEvent(), mouse);
            return true;
        }
        case QEvent::Wheel: {
            // Collects turns until they make a whole notch. A touch pad turns by less, of which
            // controls would make nothing.
            const auto& wheel = *static_cast<QWheelEvent*>(event);
            wheel_rest_ += wheel.angleDelta().y();
            const int turn = wheel_rest_ / WHEEL_DELTA * WHEEL_DELTA;
            wheel_rest_ -= turn;
            if (turn) pass_mouse(WM_MOUSEWHEEL, wheel, turn);
            return true;
        }
        case QEvent::KeyPress:
        case QEvent::KeyRelease:
            pass_key(*static_cast<QKeyEvent*>(event));
            return true;
        case QEvent::InputMethod:
            pass_text(*static_cast<QInputMethodEvent*>(event));
            return true;
        default:
            return false;
    }
}

void ScreenWindow::pass_mouse(uint32_t message, const QSinglePointEvent& event, int turn) {
    post_input(desktop::mouse_input(number(), message, from_qt(event.globalPosition().toPoint()),
                                    flags_of(event.modifiers(), event.buttons()), turn));
}

void ScreenWindow::pass_key(const QKeyEvent& event) {
    const bool down = event.type() == QEvent::KeyPress;
    if (!down && event.isAutoRepeat()) return;
    const uint32_t key = key_of(event);
    const QList<uint> typed = event.text().toUcs4();
    const bool printable = !typed.empty() && typed[0] >= ' ' && key != VK_DELETE;
    const uint32_t keys = flags_of(event.modifiers(), QGuiApplication::mouseButtons());
    post_input(desktop::key_input(number(), key, down, keys,
                                  printable ? typed[0] : desktop::character_of_key(key)));
}

// Whether the desktop's input method may handle the keys. All methods know dead keys, which
// passwords may need. But a method that turns several keys into other characters is used only where
// text is typed: it shows the keys in the clear and learns them, and it keeps digits and the space
// bar from controls that wait for keys.
bool ScreenWindow::takes_method() const {
    const QLocale::Language language = QGuiApplication::inputMethod()->locale().language();
    const bool spells = language == QLocale::Japanese || language == QLocale::Chinese ||
                        language == QLocale::Korean || language == QLocale::Vietnamese;
    return !spells || !caret_.isEmpty();
}

void ScreenWindow::follow_caret(const QRect& on_screen) {
    if (on_screen.isEmpty()) QGuiApplication::inputMethod()->reset();
    caret_ = on_screen.isEmpty() ? QRect() : on_screen.translated(-position());
    QGuiApplication::inputMethod()->update(Qt::ImEnabled | Qt::ImCursorRectangle);
}

void ScreenWindow::pass_text(const QInputMethodEvent& event) {
    auto composed = std::make_unique<std::u16string>(event.preeditString().toStdU16String());
    const RecordCleanup drop = [](Param, Param text) {
        delete reinterpret_cast<std::u16string*>(text);
    };
    if (post_input(
            {number(), desktop::kHostComposed, 0, reinterpret_cast<Param>(composed.get()), drop}))
        composed.release();
    for (const uint character : event.commitString().toUcs4()) {
        for (const bool down : {true, false})
            post_input(desktop::key_input(number(), VK_PACKET, down, 0, character));
    }
}

}  // namespace platform
