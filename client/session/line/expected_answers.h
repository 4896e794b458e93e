// Tells to which request an answer belongs. Packets do not say it, but a recorder answers in the
// order in which it is asked. So requests are remembered in that order.
#pragma once

#include <condition_variable>
#include <deque>
#include <functional>

#include "client/session/transport.h"

namespace zn {

class ExpectedAnswers {
 public:
    // Queues the request for sending. Called under the lock, so that requests are remembered in the
    // order in which they are sent.
    using Send = std::function<bool()>;

    // Sends a request whose answer is left to the console.
    bool send(uint32_t request, const Send& send);
    // Sends a request and waits for its answer. An answer that comes too late goes to nobody.
    std::optional<SessionAnswer> call(uint32_t request, const Send& send,
                                      std::chrono::milliseconds limit);
    // Takes an answer that has come. True when it belongs to a call().
    bool take(uint32_t code, uint32_t result, PacketView body);
    // Ends all waits, because the connection is over.
    void fail_all();

 private:
    struct Caller {
        bool waiting = true;
        std::optional<SessionAnswer> answer;
    };
    struct Expected {
        uint32_t code;
        std::shared_ptr<Caller> caller;  // null when the answer is left to the console
    };

    std::mutex mutex_;  // guards the list and its callers; taken before the lock of the line
    std::condition_variable answered_;
    std::deque<Expected> expected_;
};

}  // namespace zn
