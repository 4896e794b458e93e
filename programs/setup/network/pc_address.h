// Whether a change of the network record may give the recorder's PC another address. The recorder
// then restarts by itself.
#pragma once

#include "config/records/network.h"

namespace zn {

inline bool moves_pc(const cfgSET_NETINFO& before, const cfgSET_NETINFO& now) {
    return now.bDHCP != before.bDHCP || (!now.bDHCP && now.uIP != before.uIP);
}

}  // namespace zn
