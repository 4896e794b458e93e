// Applies the network record to the listener and, where the owner's options allow it, to the PC.
#pragma once

#include "config/records/network.h"

namespace zn {

class DvrSvrCtx;

// Restarts the PC when its address has changed, or when DHCP was switched on or off.
void apply_network(DvrSvrCtx& context, const cfgSET_NETINFO& record);

}  // namespace zn
