#include "server/engine/context/store/store_health.h"

#include "platform/text/format.h"

namespace zn {
namespace {

// A sentence about these drives. Nothing about none.
std::u16string about(const std::u16string& letters, const char16_t* of_one,
                     const char16_t* of_several) {
    std::u16string names;
    for (const char16_t letter : letters)
        names += platform::format(names.empty() ? u"%c:" : u", %c:", letter);
    return names.empty() ? u"" : platform::format(letters.size() > 1 ? of_several : of_one, names);
}

}  // namespace

StoreHealth judge(const StoreFacts& facts) {
    const std::u16string lost = about(facts.failing, u"Drive %s is gone or cannot be written. ",
                                      u"Drives %s cannot be written. ") +
                                about(facts.taken, u"Another recorder uses drive %s. ",
                                      u"Another recorder uses drives %s. ");
    if (facts.working.empty()) return {kNothingRecorded, lost + u"Nothing is recorded."};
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
    if (lost.empty()) return {};
    return {kDriveLost,
            lost + platform::format(u"Recording goes on on drive %c:.", facts.working.front())};
}

}  // namespace zn
