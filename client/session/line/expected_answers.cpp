#include "client/session/line/expected_answers.h"

#include <algorithm>

namespace zn {

bool ExpectedAnswers::send(uint32_t request, const Send& send) {
    const std::lock_guard guard(mutex_);
    if (!send()) return false;
    if (packet_kind(request) == kPacketRequest)
        expected_.push_back({response_to(request), nullptr});
    return true;
}

std::optional<SessionAnswer> ExpectedAnswers::call(uint32_t request, const Send& send,
                                                   std::chrono::milliseconds limit) {
    std::unique_lock lock(mutex_);
    if (!send()) return std::nullopt;
    const auto caller = std::make_shared<Caller>();
    expected_.push_back({response_to(request), caller});
    answered_.wait_for(lock, limit, [&] { return !caller->waiting; });
    caller->waiting = false;
    return std::move(caller->answer);
}

bool ExpectedAnswers::take(uint32_t code, uint32_t result, PacketView body) {
    const std::lock_guard guard(mutex_);
    const auto found = std::ranges::find(expected_, code, &Expected::code);
    if (found == expected_.end()) return false;
    const std::shared_ptr<Caller> caller = found->caller;
    if (caller && caller->waiting) {
        *caller = {false, SessionAnswer{result, {body.begin(), body.end()}}};
        answered_.notify_all();
    }
    // Also forgets the requests before this one for which no call() waits: they will never be
    // answered, and must not claim a later answer.
    const auto is_over = [](const Expected& item) { return !item.caller || !item.caller->waiting; };
    expected_.erase(std::remove_if(expected_.begin(), found + 1, is_over), found + 1);
    return caller != nullptr;
}

void ExpectedAnswers::fail_all() {
    const std::lock_guard guard(mutex_);
    for (const Expected& item : expected_) {
        if (item.caller) item.caller->waiting = false;
    }
    expected_.clear();
    answered_.notify_all();
}

}  // namespace zn
