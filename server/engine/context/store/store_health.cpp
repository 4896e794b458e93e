#include "server/engine/context/store/store_health.h"

#include "platform/text/format.h"

namespace zn {
namespace {

std::u16string of_each(const std::u16string& letters, const char16_t* sentence) {
    std::u16string words;
    for (const char16_t letter : letters) words += platform::format(sentence, letter);
    return words;
}

}  // namespace

StoreHealth judge(const StoreFacts& facts) {
    const std::u16string lost =
        of_each(facts.failing, u"Drive %c: is gone or cannot be written. ") +
        of_each(facts.taken, u"Another recorder uses drive %c:. ");
    if (facts.working.empty()) return {kNothingRecorded, lost + u"Nothing is recorded."};
    if (facts.stopped) {
        return {kStoreFull, lost + u"The drives are full. Nothing is recorded."};
    }
    if (facts.crowded) {
        return {kNothingRecorded,
                lost + of_each(facts.working, u"Drive %c: is full of other files. ") +
                    u"Nothing is recorded until somebody makes room."};
    }
    if (facts.in_vain) {
        return {kNothingRecorded, lost + u"The drives take no pictures. Nothing is recorded."};
    }
    if (lost.empty()) return {};
    return {kDriveLost,
            lost + platform::format(u"Recording goes on on drive %c:.", facts.working.front())};
}

}  // namespace zn
