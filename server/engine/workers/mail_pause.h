// Says when the next mail about the same trouble may go. Trouble that comes and goes each minute
// must not fill a mailbox, but trouble that comes back hours after the last mail is told at once.
#pragma once

#include <algorithm>
#include <cstdint>

namespace zn {

class MailPause {
 public:
    static constexpr int64_t kLongest = 3'600'000;

    explicit MailPause(int64_t longest = kLongest) : longest_(longest) {}

    // Whether a mail may go now. The pause after the first mail is a minute, then twice as long
    // each time, up to an hour. After two hours without a mail it begins anew.
    bool MayGo(int64_t now_ms) {
        const int64_t passed = now_ms - last_ms_, shortest = longest_ / 60;
        if (passed < pause_) return false;
        pause_ = passed >= 2 * longest_ ? shortest : std::clamp(2 * pause_, shortest, longest_);
        last_ms_ = now_ms;
        return true;
    }

 private:
    int64_t longest_, pause_ = 0, last_ms_ = 0;
};

}  // namespace zn
