#include "common/sync/worker.h"

#include <gtest/gtest.h>

#include <atomic>
#include <future>

namespace zn {
namespace {

TEST(Worker, RefusesWhatDoesNotFitAndStopsInTheMiddleOfAPause) {
    std::promise<void> running;
    bool paused = true, second_ran = false;
    Worker worker(1);
    ASSERT_TRUE(worker.Post([&] {
        running.set_value();
        paused = worker.Pause(3'600'000);
    }));
    running.get_future().wait();
    EXPECT_TRUE(worker.Post([&] { second_ran = true; }));
    EXPECT_FALSE(worker.Post([] {}));
    worker.Stop();
    EXPECT_FALSE(paused);
    EXPECT_FALSE(second_ran);
    EXPECT_FALSE(worker.Post([] {}));
}

TEST(Worker, Repeats) {
    std::promise<void> third;
    int runs = 0;
    Worker worker(1);
    worker.Every(1, [&] {
        if (++runs == 3) third.set_value();
    });
    third.get_future().wait();
}

}  // namespace
}  // namespace zn
