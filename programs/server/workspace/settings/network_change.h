// Applies the network record to the listener and, where the owner's options allow it, to the PC.
#pragma once

#include "config/records/network.h"

namespace zn {

class DvrSvrCtx;

// A new address of the PC ends with its restart.
void apply_network(DvrSvrCtx& context, const cfgSET_NETINFO& record);

}  // namespace zn
