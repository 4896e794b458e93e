#include "platform/windows/clock.h"

#include <atomic>
#include <chrono>

#include "platform/windows/state.h"

namespace platform {
namespace {

constexpr int64_t kRuns = -1;
std::atomic<int64_t> standing_at{kRuns};

int64_t running_clock() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
}

}  // namespace

int64_t message_clock() {
    const int64_t standing = standing_at;
    return standing == kRuns ? running_clock() : standing;
}

TestClock::TestClock() { standing_at = running_clock(); }

TestClock::~TestClock() {
    standing_at = kRuns;
    windows::wake_all_queues();
}

void TestClock::advance(int64_t ms) {
    standing_at += ms;
    windows::wake_all_queues();
}

bool TestClock::rules() { return standing_at != kRuns; }

}  // namespace platform
