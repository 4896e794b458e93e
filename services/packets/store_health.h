// Whether a recorder records as it should. It tells its consoles when that changes. While there is
// trouble, it also tells each console that asks for the store's figures.
#pragma once

#include "services/packets/codes.h"
#include "services/packets/fields.h"

namespace zn {

enum StoreTrouble : uint32_t {
    kNoTrouble,
    kStillRecording,  // but a drive cannot be used, C: is full, or the clock may be wrong
    kStoreFull,       // and nothing may be overwritten: nothing is recorded
    kNothingRecorded,
};

inline constexpr char16_t kRecordsAgain[] = u"The recorder is in order again.";

struct StoreHealth {
    StoreTrouble trouble = kNoTrouble;
    std::u16string words = {};  // empty without trouble

    void fields(Fields& f) { f(trouble, words); }
    bool operator==(const StoreHealth&) const = default;
};

}  // namespace zn
