// When a change of the network record moves the recorder's PC, which restarts for it.
#pragma once

#include "config/records/network.h"

namespace zn {

inline bool moves_pc(const cfgSET_NETINFO& before, const cfgSET_NETINFO& now) {
    return now.bDHCP != before.bDHCP || (!now.bDHCP && now.uIP != before.uIP);
}

}  // namespace zn
