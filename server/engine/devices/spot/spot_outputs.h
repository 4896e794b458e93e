// The board's spot outputs: each shows its cameras one after the other, unless an event puts one on
// it for a while. Any thread may call.
#pragma once

#include <functional>
#include <mutex>
#include <vector>

#include "common/sync/worker.h"
#include "common/time/clocks.h"

namespace zn {

struct cfgSET_EXTOUT;

class SpotOutputs {
 public:
    // Any other state is an event, whose camera is shown for some seconds.
    enum State : uint16_t { kSequence = 1, kHold = 8 };

    // Tells the board. Both count from 1, and camera 0 is none.
    using Show = std::function<void(int output, int camera)>;
    explicit SpotOutputs(Show show, int64_t (*clock)() = hqtime_now_ms)
        : show_(std::move(show)), clock_(clock) {}

    // Every output begins anew, with its cameras that are in use.
    void SetThrExtOut(const cfgSET_EXTOUT& record, uint64_t used);
    // Without `on` the output goes back to its sequence. 0 for an output or a camera that does not
    // exist.
    int SetThrSpotFullEvent(int output, int camera, uint16_t state, int seconds, bool on);
    // Moves each output whose time is over to its next camera. The object's own thread calls this
    // every 100 ms, from the first time that an output has an event or several cameras.
    void Step();
    void Stop() { thread_.Stop(); }

 private:
    struct Output {
        std::vector<int> cameras;
        int64_t dwell = 0;
        size_t position = 0;
        uint16_t state = kSequence;
        int64_t until = 0;
    };
    void ShowPosition(int output, size_t position);
    void KeepStepping();

    const Show show_;
    int64_t (*const clock_)();
    std::mutex lock_;  // guards the outputs, and keeps the calls of the board in order
    std::vector<Output> outputs_;
    Worker thread_{0};
};

}  // namespace zn
