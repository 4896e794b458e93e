#include "server/engine/context/store/store_health.h"

#include "common/time/utime.h"
#include "platform/text/format.h"

namespace zn {
namespace {

// A sentence about the drives with these letters. Empty without letters.
std::u16string about(const std::u16string& letters, const char16_t* of_one,
                     const char16_t* of_several) {
    std::u16string names;
    for (const char16_t letter : letters)
        names += platform::format(names.empty() ? u"%c:" : u", %c:", letter);
    return names.empty() ? u"" : platform::format(letters.size() > 1 ? of_several : of_one, names);
}

// The messages hold no countdown, because each new text would be reported again.
StoreHealth judge_clock(const StoreFacts& facts) {
    if (facts.clock_jump > 0) {
        return {kStillRecording,
                platform::format(u"The clock jumped ahead by %I64d h. If it is wrong, set it "
                                 u"within 5 minutes.",
                                 (facts.clock_jump + kHour / 2) / kHour)};
    }
    if (facts.clock_lag > kHour) {
        return {kStillRecording,
                u"The clock is behind the recordings. New ones get wrong times: set it in Setup."};
    }
    return {};
}

}  // namespace

StoreHealth judge(const StoreFacts& facts) {
    const std::u16string lost = about(facts.failing, u"Drive %s is gone or cannot be written. ",
                                      u"Drives %s cannot be written. ") +
                                about(facts.taken, u"Another recorder uses drive %s. ",
                                      u"Another recorder uses drives %s. ");
    if (facts.working.empty()) return {kNothingRecorded, lost + u"Nothing is recorded."};
    if (facts.waits_for_clock) {
        return {kNothingRecorded,
                lost + u"The clock was put back. Nothing is recorded until it has caught up."};
    }
    if (facts.stopped) {
        return {kStoreFull, lost + u"The drives are full. Nothing is recorded."};
    }
    if (facts.crowded) {
        return {
            kNothingRecorded,
            lost +
                about(facts.working, u"Drive %s is full of other files, or its limit too small. ",
                      u"Drives %s are full of other files, or their limits too small. ") +
                u"Make room: nothing is recorded."};
    }
    if (facts.in_vain) {
        return {kNothingRecorded, lost + u"The drives take no pictures. Nothing is recorded."};
    }
    if (!lost.empty()) {
        return {kStillRecording,
                lost + platform::format(u"Recording goes on on drive %c:.", facts.working.front())};
    }
    if (facts.system_full) {
        return {kStillRecording, u"Drive C: is full. Make room: no settings can be saved."};
    }
    return judge_clock(facts);
}

}  // namespace zn
