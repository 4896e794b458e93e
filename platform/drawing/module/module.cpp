#include "platform/drawing/module/module.h"

#include <dlfcn.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <unistd.h>

#include <condition_variable>
#include <thread>

#include "platform/drawing/module/painter.h"
#include "platform/files/path_parts.h"
#include "platform/kernel/make_thread.h"
#include "platform/kernel/signal_stack.h"

namespace platform {
namespace {

// The module's file, which lies beside this library.
constexpr char kModuleFile[] = "libznpictures.so";

enum class Stage { kNoMainThread, kAsleep, kWanted, kRunning, kEnding, kOver };

struct Module {
    // Guards `stage` and `painter_users`. The other members need no lock, because they are set
    // before the stage begins in which other threads read them.
    std::mutex lock;
    std::condition_variable changed;
    Stage stage = Stage::kNoMainThread;
    pid_t process = 0;  // the one that has the main thread; a forked child has none
    void* library = nullptr;
    Painter* painter = nullptr;
    int painter_users = 0;

    void enter(Stage next) {
        const std::lock_guard guard(lock);
        stage = next;
        changed.notify_all();
    }
};

Module& module() {
    static Module& the = *new Module;  // never destroyed: clean-up code that runs last uses it, too
    return the;
}

// Under the lock.
void wake(Module& m) {
    if (m.stage != Stage::kAsleep || m.process != getpid()) return;
    m.stage = Stage::kWanted;
    m.changed.notify_all();
}

bool start(Module& m, std::unique_lock<std::mutex>& held) {
    if (m.stage == Stage::kNoMainThread) {
        fputs("no text and no windows: the main thread is not kept for them\n", stderr);
        m.stage = Stage::kOver;
    }
    wake(m);
    m.changed.wait(held, [&] { return m.stage != Stage::kWanted; });
    return m.stage == Stage::kRunning;
}

// Ends the module. Also runs when a thread of the program calls exit, because Qt must end before
// its globals are destroyed.
void end() {
    Module& m = module();
    if (m.process != getpid()) return;
    std::unique_lock held(m.lock);
    m.changed.wait(held, [&] { return m.stage != Stage::kWanted; });
    if (m.stage == Stage::kRunning && gettid() != m.process) {
        m.stage = Stage::kEnding;
        m.changed.notify_all();
        m.changed.wait(held, [&] { return m.painter_users == 0; });
        reinterpret_cast<EndPictures*>(dlsym(m.library, "zn_end_pictures"))();
        m.changed.wait(held, [&] { return m.stage == Stage::kOver; });
    }
    m.stage = Stage::kOver;
    m.changed.notify_all();
}

// When the display is gone Qt calls exit on the main thread, and the first thing that exit does is
// to destroy that thread's objects. This object's destructor holds the thread until the program has
// ended as at SIGTERM, so that a recording is closed in order.
struct LossOfDisplay {
    ~LossOfDisplay() {
        Module& m = module();
        std::unique_lock held(m.lock);
        if (m.process != getpid() || (m.stage != Stage::kRunning && m.stage != Stage::kEnding))
            return;
        reinterpret_cast<EndPictures*>(dlsym(m.library, "zn_refuse_work"))();
        if (m.stage == Stage::kRunning) kill(m.process, SIGTERM);
        m.changed.wait(held, [&] { return m.stage == Stage::kEnding; });
        fflush(nullptr);
        _exit(EXIT_FAILURE);
    }
};

void* load() {
    Dl_info own;
    dladdr(reinterpret_cast<void*>(&run_beside_pictures), &own);
    const std::string path = folder_of(std::string(own.dli_fname)) + kModuleFile;
    void* library = dlopen(path.c_str(), RTLD_LAZY | RTLD_LOCAL);
    if (!library) fprintf(stderr, "no text and no windows: %s\n", dlerror());
    return library;
}

void serve() {
    Module& m = module();
    {
        std::unique_lock held(m.lock);
        m.changed.wait(held, [&] { return m.stage != Stage::kAsleep; });
        if (m.stage != Stage::kWanted) return;
    }
    if ((m.library = load())) {
        reinterpret_cast<RunPictures*>(dlsym(m.library, "zn_run_pictures"))([](Painter* painter) {
            atexit(end);
            static thread_local const LossOfDisplay loss;
            module().painter = painter;
            module().enter(Stage::kRunning);
        });
    }
    m.enter(Stage::kOver);
}

// All signals except those that a fault of the thread itself raises.
sigset_t signals_from_outside() {
    sigset_t signals;
    sigfillset(&signals);
    for (int fault : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGTRAP}) {
        sigdelset(&signals, fault);
    }
    return signals;
}

}  // namespace

int run_beside_pictures(const std::function<int()>& program) {
    // Some desktops set this for all programs. Under Wayland ours could neither place windows nor
    // move the pointer.
    if (const char* const system = getenv("QT_QPA_PLATFORM"); system && strstr(system, "wayland"))
        unsetenv("QT_QPA_PLATFORM");
    const SignalStack signal_stack;
    module().process = getpid();
    module().enter(Stage::kAsleep);
    const sigset_t outside = signals_from_outside();
    sigset_t inherited;
    pthread_sigmask(SIG_BLOCK, &outside, &inherited);
    int result = 0;
    std::thread runner = wait_for_thread([&] {
        // Made first, so destroyed last: what the thread leaves behind, such as its windows, goes
        // while the module still runs.
        static thread_local const struct Ending {
            ~Ending() { end(); }
        } ending;
        pthread_sigmask(SIG_SETMASK, &inherited, nullptr);
        result = program();
    });
    serve();
    runner.join();
    pthread_sigmask(SIG_SETMASK, &inherited, nullptr);
    return result;
}

void wake_pictures() {
    const std::lock_guard guard(module().lock);
    wake(module());
}

void* pictures_symbol(const char* name) {
    Module& m = module();
    std::unique_lock held(m.lock);
    return start(m, held) ? dlsym(m.library, name) : nullptr;
}

PainterUse::PainterUse() {
    Module& m = module();
    std::unique_lock held(m.lock);
    painter_ = start(m, held) ? m.painter : nullptr;
    if (painter_) ++m.painter_users;
}

PainterUse::~PainterUse() {
    if (!painter_) return;
    Module& m = module();
    const std::lock_guard guard(m.lock);
    if (--m.painter_users == 0 && m.stage == Stage::kEnding) m.changed.notify_all();
}

}  // namespace platform
