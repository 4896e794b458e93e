// The desktop::Host of a program that has a screen. Any thread may call its operations; they run on
// the main thread.
#include <QClipboard>
#include <QCursor>
#include <QEventLoop>
#include <QGuiApplication>
#include <QInputMethod>
#include <QMimeData>
#include <QPixmap>
#include <QScreen>
#include <QSessionManager>
#include <utility>

#include <string.h>
#include <xcb/xcb.h>

#include "platform/drawing/module/module.h"
#include "platform/drawing/picture.h"
#include "platform/pictures/application.h"
#include "platform/pictures/host/lit_screen.h"
#include "platform/pictures/host/screen_window.h"

namespace platform {
namespace {

constexpr struct {
    int id;
    Qt::CursorShape shape;
} kCursors[] = {
    {IDC_ARROW, Qt::ArrowCursor},        {IDC_IBEAM, Qt::IBeamCursor},
    {IDC_WAIT, Qt::WaitCursor},          {IDC_CROSS, Qt::CrossCursor},
    {IDC_SIZENWSE, Qt::SizeFDiagCursor}, {IDC_SIZENESW, Qt::SizeBDiagCursor},
    {IDC_SIZEWE, Qt::SizeHorCursor},     {IDC_SIZENS, Qt::SizeVerCursor},
    {IDC_SIZEALL, Qt::SizeAllCursor},    {IDC_NO, Qt::ForbiddenCursor},
    {IDC_HAND, Qt::PointingHandCursor},
};

QCursor cursor_of(const IconInfo& info) {
    if (const Picture* picture = info.picture.get()) {
        const QImage image(reinterpret_cast<const uchar*>(picture->row(0)), picture->width(),
                           picture->height(), QImage::Format_ARGB32_Premultiplied);
        return QCursor(QPixmap::fromImage(image.copy()), info.hot_spot.x, info.hot_spot.y);
    }
    for (const auto& row : kCursors) {
        if (row.id == info.system_cursor) return row.shape;
    }
    return Qt::BlankCursor;
}

// Tells the window system that this window grabs the keyboard on purpose. Otherwise GNOME's Wayland
// keeps the desktop's own keys from the window in spite of the grab.
void announce_grab(const QWindow& window) {
    auto* const x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    if (!x11) return;
    constexpr char kName[] = "_XWAYLAND_MAY_GRAB_KEYBOARD";
    xcb_connection_t* const server = x11->connection();
    const auto asked = xcb_intern_atom(server, false, strlen(kName), kName);
    const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&free)> atom(
        xcb_intern_atom_reply(server, asked, nullptr), free);
    if (!atom) return;
    xcb_client_message_event_t event{};
    event.response_type = XCB_CLIENT_MESSAGE;
    event.format = 32;
    event.window = window.winId();
    event.type = atom->atom;
    event.data.data32[0] = true;
    const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(server)).data->root;
    xcb_send_event(server, false, root,
                   XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT,
                   reinterpret_cast<const char*>(&event));
}

// The program's windows on the screen, and which of them has the keys. On the main thread only.
class Screen {
 public:
    Screen() {
        settling_.setSingleShot(true);
        settling_.setInterval(kSettlingTime);
        settling_.callOnTimeout([this] { tell_focus(); });
        QObject::connect(qGuiApp, &QGuiApplication::focusWindowChanged, &settling_,
                         [this] { settling_.start(); });
        renew_scale();
        for (const QScreen* screen : QGuiApplication::screens()) follow_screen(screen);
        QObject::connect(qGuiApp, &QGuiApplication::screenAdded, &settling_,
                         [this](const QScreen* screen) { follow_screen(screen), follow_scale(); });
        QObject::connect(qGuiApp, &QGuiApplication::screenRemoved, &settling_,
                         [this] { follow_scale(); });
        QObject::connect(QGuiApplication::inputMethod(), &QInputMethod::localeChanged, &settling_,
                         [] { QGuiApplication::inputMethod()->update(Qt::ImEnabled); });
        QObject::connect(qGuiApp, &QGuiApplication::commitDataRequest, &settling_,
                         [this](QSessionManager& session) { ask_session_end(session); });
    }

    ScreenWindow* find(HWND number) {
        const auto found = windows_.find(number);
        return found == windows_.end() ? nullptr : found->second.get();
    }

    void show(const desktop::HostWindow& wanted, const std::atomic<bool>& blocked) {
        if (ScreenWindow* window = find(wanted.window)) return window->follow(wanted);
        auto window = std::make_unique<ScreenWindow>(wanted, find(wanted.owner), blocked);
        window->setCursor(cursor_);
        windows_[wanted.window] = std::move(window);
    }

    void hide(HWND number) {
        if (number == grabber_) grabber_ = nullptr;
        windows_.erase(number);
    }

    // Asks the desktop to activate the window. A desktop may ignore a request that is older than
    // what its user did last, and Qt dates it by the last event that came to this program. A
    // program in the background has no recent event, and neither has a box that opens by itself and
    // belongs to no window that is shown. For both, this sets the title, which brings an event, and
    // asks a moment later.
    //
    // For all other windows it asks at once. When a box closes, its owner is activated, and then
    // the user's answer may bring a console to the front. A delayed request would put the owner in
    // front of that console.
    void activate(HWND number, bool from_background) {
        constexpr int kEventComes = 30;  // ms
        ScreenWindow* window = find(number);
        if (!window) return;
        window->raise();
        if (from_background || (!window->transientParent() && !window->isExposed())) {
            window->setTitle(window->title());
            QTimer::singleShot(kEventComes, window, [window] { window->requestActivate(); });
        } else {
            window->requestActivate();
        }
        if (settling_.isActive()) settling_.start();
    }

    void set_cursor(const QCursor& cursor) {
        cursor_ = cursor;
        for (const auto& [number, window] : windows_) window->setCursor(cursor);
    }

    void want_keyboard(bool wanted) {
        grab_wanted_ = wanted;
        renew_grab();
    }

    void answer_session_end(bool agreed) { session_question_.exit(agreed ? 0 : kRefused); }

    LitScreen lit;

 private:
    static constexpr int kRefused = 1;

    // Asks the program whether the session may end. The session manager takes an answer only inside
    // this call, which therefore serves the windows while it waits. A program that hangs counts as
    // having agreed after a while.
    void ask_session_end(QSessionManager& session) {
        constexpr int kPatience = 10'000;  // ms
        if (windows_.empty() || session_question_.isRunning()) return;
        tell_any(desktop::kHostEndSession);
        QTimer limit;
        limit.callOnTimeout([this] { answer_session_end(true); });
        limit.start(kPatience);
        if (session_question_.exec() == kRefused && session.allowsInteraction()) session.cancel();
    }

    void follow_screen(const QScreen* screen) {
        QObject::connect(screen, &QScreen::geometryChanged, &settling_, [this] { follow_scale(); });
    }

    // Lets all windows look at their size again, even when our own scale is still the same: Qt has
    // a scale, too, which follows the desktop's fonts, and no event tells a window that it has
    // changed.
    void follow_scale() {
        const bool changed = renew_scale();
        for (const auto& [number, window] : windows_)
            changed ? window->follow_scale() : window->settle();
    }

    static ScreenWindow* focused() {
        return dynamic_cast<ScreenWindow*>(QGuiApplication::focusWindow());
    }

    void tell_any(desktop::HostEvent event) {
        if (!windows_.empty()) windows_.begin()->second->tell(event);
    }

    void tell_focus() {
        focused() ? focused()->tell(desktop::kHostActivated) : tell_any(desktop::kHostLeft);
        renew_grab();
    }

    // Grabs the keyboard while a window of the program has the focus, and only then.
    void renew_grab() {
        ScreenWindow* const window = grab_wanted_ ? focused() : nullptr;
        if (window == find(grabber_)) return;
        if (ScreenWindow* before = find(grabber_)) before->setKeyboardGrabEnabled(false);
        if (window) announce_grab(*window);
        grabber_ = window && window->setKeyboardGrabEnabled(true) ? window->number() : nullptr;
    }

    QTimer settling_;
    QEventLoop session_question_;
    std::map<HWND, std::unique_ptr<ScreenWindow>> windows_;
    QCursor cursor_;
    bool grab_wanted_ = false;
    HWND grabber_ = nullptr;
};

class ScreenHost final : public desktop::Host {
 public:
    ScreenHost() {
        on_main_thread([this] {
            screen_ = std::make_unique<Screen>();
            at_host_end([this] { screen_.reset(); });
        });
    }

    bool has_screen() const override { return true; }

    void show(const desktop::HostWindow& window) override {
        later([=, this](Screen& screen) { screen.show(window, blocked_); });
    }
    void hide(HWND window) override {
        later([=](Screen& screen) { screen.hide(window); });
    }
    void activate(HWND window, bool from_background) override {
        later([=](Screen& screen) { screen.activate(window, from_background); });
    }

    // Queues at most one request to show what was drawn, however much is drawn before that request
    // runs.
    void present(HWND window, const RECT& changed) override {
        const std::lock_guard hold(lock_);
        if (changed_.empty()) later([this](Screen& screen) { present_all(screen); });
        changed_[window] += QRect(changed.left, changed.top, width_of(changed), height_of(changed));
    }

    void set_cursor(const IconInfo& cursor) override {
        later([=](Screen& screen) { screen.set_cursor(cursor_of(cursor)); });
    }
    void move_pointer(POINT to) override {
        on_main_thread([=] { QCursor::setPos(to_qt(to.x), to_qt(to.y)); });
    }
    void block_input(bool block) override { blocked_ = block; }
    void grab_keyboard(bool grab) override {
        later([=](Screen& screen) { screen.want_keyboard(grab); });
    }
    void grab_input(HWND number) override {
        later([=](Screen& screen) {
            ScreenWindow* const window = screen.find(number);
            if (window) window->setMouseGrabEnabled(true), window->setKeyboardGrabEnabled(true);
        });
    }
    void follow_caret(HWND number, const RECT& caret) override {
        later([=](Screen& screen) {
            if (ScreenWindow* window = screen.find(number)) window->follow_caret(to_qt(caret));
        });
    }
    // Called for each picture, hundreds of times a second. Passes on at most one call a second.
    void keep_lit() override {
        constexpr int64_t kEnough = 1000;  // ms
        const int64_t now = message_clock();
        if (now - lit_at_ < kEnough) return;
        lit_at_ = now;
        later([](Screen& screen) { screen.lit.keep(); });
    }
    void answer_session_end(bool agreed) override {
        later([=](Screen& screen) { screen.answer_session_end(agreed); });
    }

    std::vector<MONITORINFOEXW> monitors() override {
        std::vector<MONITORINFOEXW> all;
        wait_for_main_thread([&] {
            for (const QScreen* screen : QGuiApplication::screens()) {
                MONITORINFOEXW info{sizeof info,
                                    from_qt(screen->geometry()),
                                    from_qt(free_room(*screen)),
                                    all.empty() ? MONITORINFOF_PRIMARY : 0,
                                    {}};
                screen->name().toStdU16String().copy(info.szDevice, std::size(info.szDevice) - 1);
                all.push_back(info);
            }
        });
        return all;
    }

    void set_clipboard(const Offer& offer) override {
        on_main_thread([=] {
            auto* data = new QMimeData;
            for (const auto& [format, bytes] : offer) {
                data->setData(QString::fromStdString(format), QByteArray::fromStdString(bytes));
            }
            QGuiApplication::clipboard()->setMimeData(data);
        });
    }

    // Fetches only text and the suite's own formats, whatever else another program offers.
    Offer clipboard() override {
        Offer offer;
        wait_for_main_thread([&] {
            const QMimeData* data = QGuiApplication::clipboard()->mimeData();
            if (!data) return;
            if (data->hasText()) offer[desktop::kTextFormat] = data->text().toStdString();
            for (const QString& format : data->formats()) {
                if (format.startsWith(desktop::kOwnFormats))
                    offer[format.toStdString()] = data->data(format).toStdString();
            }
        });
        return offer;
    }

 private:
    void later(std::function<void(Screen&)> work) {
        on_main_thread([this, work = std::move(work)] {
            if (screen_) work(*screen_);
        });
    }

    void present_all(Screen& screen) {
        std::unique_lock held(lock_);
        const std::map<HWND, QRegion> changed = std::exchange(changed_, {});
        held.unlock();
        for (const auto& [number, region] : changed) {
            if (ScreenWindow* window = screen.find(number)) window->present_drawn(region);
        }
    }

    std::unique_ptr<Screen> screen_;
    std::atomic<bool> blocked_{false};
    std::atomic<int64_t> lit_at_{-1'000'000};
    std::mutex lock_;  // guards changed_
    std::map<HWND, QRegion> changed_;
};

}  // namespace
}  // namespace platform

extern "C" ZN_PICTURES_EXPORT platform::desktop::Host* zn_window_host() {
    if (QGuiApplication::platformName() == "offscreen") return nullptr;
    static platform::ScreenHost& the = *new platform::ScreenHost;
    return &the;
}
