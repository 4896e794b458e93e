// What the server program does when a record of the settings was saved: it applies the PC's
// address, its language and dynamic DNS, and tells the consoles. The recorder's engine applies the
// other records, by the table in server/engine/context/settings/record_table.cpp.
#pragma once

#include <cstdint>

namespace zn {

class DvrSvrCtx;

constexpr uint32_t kMostRemoteUsers = 10;

void apply_setup_change(DvrSvrCtx& context, int type);

}  // namespace zn
