// Programs of one LAN find each other without configuration. Only programs outside the suite do.
//
//   searcher -> 234.235.236.237, site port     "hsp_req,<address>:<reply port>,<record size>"
//   site     -> the address in the request     "hsp_rsp_ok," and its record, or "hsp_rsp_fail"
//                                              when its record has another size
#pragma once

#include "common/types.h"

namespace zn {

// Asks all sites once, and collects their records until none has come for `timeout_ms`. The block
// holds `count` records, in the order in which they came: free() it. Null when no record came.
void* hostseeker_scan(uint16_t site_port, uint16_t reply_port, int record_size, int& count,
                      int64_t timeout_ms);

// Makes a site, which answers from a thread of its own until it is closed. 0 on failure.
Param hostsite_open(uint16_t site_port, const void* record, int record_size);
void hostsite_close(Param site);

}  // namespace zn
