#include "platform/pictures/application.h"

#include <errno.h>
#include <locale.h>
#include <signal.h>
#include <unistd.h>

#include <QGuiApplication>
#include <future>
#include <utility>

#include "platform/drawing/module/module.h"
#include "platform/pictures/qt_painter.h"

namespace platform {
namespace {

struct Application {
    std::mutex lock;  // guards both
    QGuiApplication* qt = nullptr;
    std::vector<std::function<void()>> clean_ups;
};

Application& application() {
    static Application& the = *new Application;
    return the;
}

// Left to itself Qt refuses to start without a display, and prefers Wayland.
const char* window_system() {
    if (const char* chosen = getenv("QT_QPA_PLATFORM"); chosen && *chosen) return chosen;
    const char* display = getenv("DISPLAY");
    return display && *display ? "xcb;offscreen" : "offscreen";
}

// Ends the program as at SIGTERM when the desktop's session ends. Qt would close the windows as
// their close buttons do, and consoles would ask questions that the user has answered already. In a
// program without open windows, Qt would end alone: the program would go on, and could never show a
// window again.
class QtApplication : public QGuiApplication {
 public:
    using QGuiApplication::QGuiApplication;
    bool event(QEvent* event) override {
        if (event->type() != QEvent::Quit) return QGuiApplication::event(event);
        kill(getpid(), SIGTERM);
        return true;
    }
};

// Qt wants its arguments to live as long as it does, and changes them.
struct RunningQt {
    std::string option = "-platform", system = window_system();
    char* arguments[4] = {program_invocation_short_name, option.data(), system.data(), nullptr};
    int count = 3;
    QtApplication application{count, arguments};
};

void run(void (*started)(Painter*)) {
    // Without this, Qt counts the space under desktop panels as free when there are several
    // monitors.
    qputenv("QT_RELY_ON_NET_WORKAREA_ATOM", "1");
    RunningQt running;
    QGuiApplication& qt = running.application;
    setlocale(LC_NUMERIC, "C");  // Qt took the user's, in which a point may be a comma
    qt.setQuitOnLastWindowClosed(false);
    QtPainter painter;

    Application& own = application();
    std::unique_lock held(own.lock);
    own.qt = &qt;
    held.unlock();
    started(&painter);
    qt.exec();

    held.lock();
    own.qt = nullptr;
    const auto clean_ups = std::move(own.clean_ups);
    held.unlock();
    for (auto last = clean_ups.rbegin(); last != clean_ups.rend(); ++last) (*last)();
}

}  // namespace

void on_main_thread(std::function<void()> work) {
    Application& own = application();
    const std::lock_guard guard(own.lock);
    if (own.qt) QMetaObject::invokeMethod(own.qt, std::move(work), Qt::QueuedConnection);
}

void wait_for_main_thread(const std::function<void()>& work) {
    if (gettid() == getpid()) return work();
    // If the work is dropped, the promise is dropped with it, and that ends the wait, too.
    auto done = std::make_shared<std::promise<void>>();
    const std::future<void> end = done->get_future();
    on_main_thread([&work, done = std::move(done)] {
        work();
        done->set_value();
    });
    end.wait();
}

void at_host_end(std::function<void()> clean_up) {
    const std::lock_guard guard(application().lock);
    application().clean_ups.push_back(std::move(clean_up));
}

}  // namespace platform

extern "C" ZN_PICTURES_EXPORT void zn_run_pictures(void (*started)(platform::Painter*)) {
    platform::run(started);
}

extern "C" ZN_PICTURES_EXPORT void zn_end_pictures() {
    platform::on_main_thread([] { QGuiApplication::exit(); });
}

// Drops the queued work and refuses more, so that nobody waits for the main thread. Called on the
// main thread when Qt's loop will never run again.
extern "C" ZN_PICTURES_EXPORT void zn_refuse_work() {
    platform::Application& own = platform::application();
    const std::lock_guard guard(own.lock);
    if (own.qt) QCoreApplication::removePostedEvents(std::exchange(own.qt, nullptr));
}
