#include "platform/windows/message.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <future>
#include <thread>

#include "platform/windows/clock.h"
#include "platform/windows/test_window.h"

namespace platform {
namespace {

using testing::ElementsAre;

std::vector<Param> freed;
void free_record(Param wParam, Param) { freed.push_back(wParam); }

// A thread with a window, for as long as this lives.
class WindowThread {
 public:
    explicit WindowThread(TestWindow::Handler handler = {}) {
        std::promise<HWND> made;
        thread_ = std::thread([&made, handler] {
            TestWindow window(handler);
            made.set_value(window.window);
            run_loop();
        });
        window = made.get_future().get();
        id_ = window_thread(window);
    }
    ~WindowThread() {
        post_thread_message(id_, WM_QUIT, 0, 0);
        thread_.join();
    }

    HWND window;

 private:
    std::thread thread_;
    uint32_t id_;
};

TEST(Message, SentComesFirstThenPostedQuitInputPaintTimer) {
    TestClock clock;
    std::vector<uint32_t> order;
    TestWindow window([&](uint32_t message, Param, Param) {
        order.push_back(message);
        if (message == WM_PAINT) mark_for_paint(window.window, false);
        if (message == WM_TIMER) stop_timer(window.window, 1);
        return 0;
    });
    const HWND w = window.window;
    order.clear();
    std::thread sender([&] { send_message(w, WM_USER, 0, 0); });
    wait_for_message();
    start_timer(w, 1, 10);
    clock.advance(10);
    mark_for_paint(w, true);
    post_input({w, 0x100, 0, 0, nullptr});
    post_quit_message(3);
    post_message(w, WM_USER + 1, 0, 0);
    post_message(w, WM_USER + 2, 0, 0);

    MSG message;
    while (take_message(message)) {
        if (message.message == WM_QUIT) order.push_back(static_cast<uint32_t>(message.wParam));
        dispatch_message(message);
    }
    sender.join();
    EXPECT_THAT(order,
                ElementsAre(WM_USER, WM_USER + 1, WM_USER + 2, 3u, 0x100u, WM_PAINT, WM_TIMER));
}

TEST(Message, TimersNeitherPileUpNorRunWild) {
    TestClock clock;
    TestWindow window;
    const HWND w = window.window;
    const auto fired = [] {
        std::vector<Param> ids;
        for (MSG message; take_message(message);) ids.push_back(message.wParam);
        return ids;
    };
    start_timer(w, 1, 0);
    start_timer(w, 2, 100);
    clock.advance(9);
    EXPECT_THAT(fired(), ElementsAre());
    clock.advance(1);
    EXPECT_THAT(fired(), ElementsAre(1));
    clock.advance(340);
    EXPECT_THAT(fired(), ElementsAre(1, 2));
    stop_timer(w, 1);
    clock.advance(99);
    EXPECT_THAT(fired(), ElementsAre());
    clock.advance(1);
    EXPECT_THAT(fired(), ElementsAre(2));
    // A tick that is only 30 ms late doesn't delay the next one.
    clock.advance(130);
    EXPECT_THAT(fired(), ElementsAre(2));
    clock.advance(70);
    EXPECT_THAT(fired(), ElementsAre(2));
    EXPECT_TRUE(stop_timer(w, 2));
    EXPECT_FALSE(stop_timer(w, 2));
}

TEST(Message, RecordsAreFreedOnce) {
    freed.clear();
    TestWindow window([](uint32_t message, Param wParam, Param) {
        if (message == WM_USER) freed.push_back(-wParam);
        return 0;
    });
    const HWND w = window.window;
    for (Param record = 1; record <= 4; ++record) {
        EXPECT_TRUE(post_message(w, WM_USER, record, 0, free_record));
    }
    MSG message;
    take_message(message);
    dispatch_message(message);
    take_message(message);
    destroy_window(w);
    EXPECT_THAT(freed, ElementsAre(-1, 3, 4));
    dispatch_message(message);
    EXPECT_THAT(freed, ElementsAre(-1, 3, 4, 2));
    EXPECT_FALSE(post_message(w, WM_USER, 5, 0, free_record));
    EXPECT_EQ(freed.size(), 4u);

    // Records are also freed when the thread ends, and its window with it, before it takes them.
    HWND left = nullptr;
    std::thread([&left] {
        left = create_window({u"test", u"", 0, 0, {}, nullptr, 0, nullptr});
        post_message(left, WM_USER, 6, 0, free_record);
        post_thread_message(gettid(), WM_USER, 7, 0, free_record);
    }).join();
    EXPECT_FALSE(is_window(left));
    EXPECT_THAT(freed, ElementsAre(-1, 3, 4, 2, 6, 7));
}

TEST(Message, ThreadsThatSendToEachOtherGoOn) {
    std::atomic<HWND> other{nullptr};
    int here = 0;
    TestWindow window([&](uint32_t message, Param wParam, Param) -> Param {
        if (message != WM_USER) return 0;
        ++here;
        return wParam > 0 ? send_message(other, WM_USER, wParam - 1, 0) + 1 : 0;
    });
    WindowThread thread([&](uint32_t message, Param wParam, Param) -> Param {
        if (message != WM_USER) return 0;
        return wParam > 0 ? send_message(window.window, WM_USER, wParam - 1, 0) + 1 : 0;
    });
    other = thread.window;
    EXPECT_EQ(send_message(other, WM_USER, 9, 0), 9);
    EXPECT_EQ(here, 5);
}

TEST(Message, SenderGoesOnWhenTheReceiverEnds) {
    // The window is destroyed, or its thread ends, before it takes the message.
    for (const bool thread_ends : {false, true}) {
        std::promise<void> sent;
        std::promise<HWND> made;
        std::thread receiver([&] {
            TestWindow window([](uint32_t, Param, Param) { return 1; });
            made.set_value(window.window);
            wait_for_message();
            if (!thread_ends) destroy_window(window.window);
            if (thread_ends) window.window = nullptr;
        });
        EXPECT_EQ(send_message(made.get_future().get(), WM_USER, 0, 0), 0);
        receiver.join();
    }
}

TEST(Message, WaitsForObjectsToo) {
    TestClock clock;
    const ObjectHandle events[] = {create_event({}, true, false), create_event({}, true, false)};
    TestWindow window;
    const auto outcome = [&] { return wait_for_message(events).outcome; };

    start_timer(window.window, 1, 50);
    std::thread later([&] { clock.advance(50); });
    EXPECT_EQ(outcome(), WaitResult::kWordChanged);
    later.join();
    MSG message;
    EXPECT_TRUE(take_message(message));
    later = std::thread([&] { set_event(events[1]); });
    EXPECT_EQ(outcome(), WaitResult::kSignalled);
    later.join();
    EXPECT_EQ(wait_for_message(events).index, 1);
    reset_event(events[1]);
    post_thread_message(gettid(), WM_QUIT, 0, 0);
    EXPECT_EQ(outcome(), WaitResult::kWordChanged);
    for (const ObjectHandle event : events) close_object(event);
}

TEST(Message, ChangesHappenOnTheWindowsThread) {
    std::vector<std::thread::id> where;
    WindowThread thread([&](uint32_t message, Param, Param) {
        if (message == WM_DESTROY) where.push_back(std::this_thread::get_id());
        return 0;
    });
    EXPECT_TRUE(destroy_window(thread.window));
    ASSERT_EQ(where.size(), 1u);
    EXPECT_NE(where[0], std::this_thread::get_id());
}

}  // namespace
}  // namespace platform
