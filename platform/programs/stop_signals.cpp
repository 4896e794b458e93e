#include "platform/programs/stop_signals.h"

#include <errno.h>
#include <semaphore.h>
#include <signal.h>
#include <time.h>

#include "platform/kernel/make_thread.h"
#include "platform/windows/message.h"

namespace platform {
namespace {

sem_t woken;
std::atomic<bool> caught = false;

}  // namespace

void StopSignals::Catch() {
    sem_init(&woken, 0, 0);
    struct sigaction action = {};
    action.sa_handler = [](int) {
        caught = true;
        sem_post(&woken);
    };
    action.sa_flags = SA_RESTART;
    for (int number : {SIGINT, SIGTERM}) sigaction(number, &action, nullptr);
    // SIGHUP stays ignored under nohup, where the program must outlive its terminal.
    if (signal(SIGHUP, SIG_IGN) != SIG_IGN) sigaction(SIGHUP, &action, nullptr);
    signal(SIGPIPE, SIG_IGN);
}

bool StopSignals::was_caught() { return caught; }

void StopSignals::Wait(int seconds) {
    timespec end;
    clock_gettime(CLOCK_MONOTONIC, &end);  // the PC's own clock may be set back meanwhile
    end.tv_sec += seconds;
    while (!caught && sem_clockwait(&woken, CLOCK_MONOTONIC, &end) != 0 && errno == EINTR) continue;
}

StopSignals::StopSignals(HWND window, uint32_t message)
    : thread_(wait_for_thread([window, message] {
          while (sem_wait(&woken) != 0) continue;
          if (caught) post_message(window, message, 0, 0);
      })) {}

StopSignals::~StopSignals() {
    sem_post(&woken);
    thread_.join();
}

}  // namespace platform
