// What a recorder knows of a range that is to be copied, besides the size of the copy. It follows
// in the answer to kPkGetBackupSize when the request asks for it. Older recorders don't send it.
#pragma once

#include "services/packets/store_bodies.h"

namespace zn {

// The flags of a request: the kinds of recordings, which have 16 bits, and a mark that asks for the
// outlook.
constexpr uint32_t with_outlook(uint32_t kinds) { return (kinds & 0xFFFF) | 0x10000; }
// A request for "all" kinds has all bits set, and doesn't ask for the outlook.
constexpr bool asks_for_outlook(uint32_t flags) { return flags >> 16 == 1; }

struct BackupOutlook : PKB_BACKUP_SIZE_RSP {
    bool is_told = false;
    // Drives that hold more of the recordings, but are away and may come back. Bit 0 is A:.
    uint32_t drives_away = 0;
    uint8_t has_lost = 0;  // more was recorded than there is now
    uint8_t was_due = 0;   // continuous recordings were asked for, and the schedule wanted some

    void fields(Fields& f) {
        PKB_BACKUP_SIZE_RSP::fields(f);
        if (f.reading()) is_told = f.more(sizeof drives_away + sizeof has_lost + sizeof was_due);
        if (is_told) f(drives_away, has_lost, was_due);
    }
};

}  // namespace zn
