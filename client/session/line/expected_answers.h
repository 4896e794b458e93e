// Tells whose an answer is. Packets carry no number of their request, but a recorder answers in the
// order in which it is asked: so the requests are remembered in that order.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>

#include "client/session/transport.h"

namespace zn {

class ExpectedAnswers {
 public:
    // Queues the request; it runs under the lock, so that both orders are one.
    using Send = std::function<bool()>;

    // The answer will be left to the console.
    bool send(uint32_t request, const Send& send);
    // Waits for the answer. One that comes too late goes to nobody.
    std::optional<SessionAnswer> call(uint32_t request, const Send& send,
                                      std::chrono::milliseconds limit);
    // True when the answer was a caller's.
    bool take(uint32_t code, uint32_t result, PacketView body);
    // The connection is over: all who wait give up.
    void fail_all();

 private:
    struct Caller {
        bool waiting = true;
        std::optional<SessionAnswer> answer;
    };
    struct Expected {
        uint32_t code;
        std::shared_ptr<Caller> caller;  // null: the console's
    };

    std::mutex mutex_;  // guards the list and its callers; taken before the line's
    std::condition_variable answered_;
    std::deque<Expected> expected_;
};

}  // namespace zn
