// Applies the network record to the listener and, where the owner's options allow it, to the PC.
#pragma once

#include "config/records/network.h"

namespace zn {

class DvrSvrCtx;

// When the PC gets a new address, it is restarted afterwards.
void apply_network(DvrSvrCtx& context, const cfgSET_NETINFO& record);

}  // namespace zn
