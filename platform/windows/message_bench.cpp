// What it costs to send a message within a thread, to another thread and to another program.
#include <benchmark/benchmark.h>

#include <condition_variable>
#include <thread>

#include "platform/testing/test_aid.h"
#include "platform/windows/test_window.h"

namespace platform {
namespace {

Param twice(uint32_t, Param wParam, Param) { return wParam * 2; }

void SendToOwnThread(benchmark::State& state) {
    TestWindow window(twice);
    for (auto _ : state) benchmark::DoNotOptimize(send_message(window.window, WM_USER, 21, 0));
}
BENCHMARK(SendToOwnThread);

void SendToThread(benchmark::State& state) {
    std::atomic<HWND> there{nullptr};
    std::atomic<uint32_t> id{0};
    std::thread thread([&] {
        TestWindow window(twice);
        id = window_thread(window.window);
        there = window.window;
        run_loop();
    });
    while (!there) std::this_thread::yield();
    for (auto _ : state) benchmark::DoNotOptimize(send_message(there, WM_USER, 21, 0));
    post_thread_message(id, WM_QUIT, 0, 0);
    thread.join();
}
BENCHMARK(SendToThread)->UseRealTime();

// For comparison with SendToThread: a question and its answer over a mutex and a condition
// variable.
void AskThread(benchmark::State& state) {
    std::mutex lock;
    std::condition_variable changed;
    enum { kIdle, kAsked, kAnswered, kEnd } turn = kIdle;
    int value = 0;
    std::thread thread([&] {
        std::unique_lock hold(lock);
        for (;;) {
            changed.wait(hold, [&] { return turn == kAsked || turn == kEnd; });
            if (turn == kEnd) return;
            value *= 2;
            turn = kAnswered;
            changed.notify_all();
        }
    });
    std::unique_lock hold(lock);
    for (auto _ : state) {
        value = 21;
        turn = kAsked;
        changed.notify_all();
        changed.wait(hold, [&] { return turn == kAnswered; });
    }
    turn = kEnd;
    changed.notify_all();
    hold.unlock();
    thread.join();
}
BENCHMARK(AskThread)->UseRealTime();

const zntest::Part answerer("answerer", [](zntest::Channel& parent) {
    TestWindow window(twice, nullptr, 0, u"answerer");
    parent.say("ready");
    run_loop();
    return 0;
});

void SendToProgram(benchmark::State& state) {
    zntest::Process other("answerer");
    other.hear();
    const HWND window = find_window(nullptr, u"answerer");
    for (auto _ : state) benchmark::DoNotOptimize(send_message(window, WM_USER, 21, 0));
}
BENCHMARK(SendToProgram)->UseRealTime();

}  // namespace
}  // namespace platform
