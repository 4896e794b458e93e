// A request for a page of the event log, with a mark that only our own consoles add.
#pragma once

#include "services/packets/status_bodies.h"

namespace zn {

// Other consoles ask for later pages with level 1, but mean all levels. The mark says that the
// level is meant.
struct LogQuery : PKB_LOG_REQ {
    bool is_level_meant = false;

    void fields(Fields& f) {
        constexpr uint64_t kMeant = 0x4C4556454C3D3D31;
        PKB_LOG_REQ::fields(f);
        uint64_t mark = kMeant;
        if (f.reading() ? !f.more(sizeof mark) : !is_level_meant) return;
        f(mark);
        is_level_meant = mark == kMeant;
    }
};

}  // namespace zn
