// What the program does when a record of the settings was saved: it applies what concerns the PC
// and the running server, and tells the consoles. The rest is DvrSvrCtx::UpdateSetupData's.
#pragma once

#include <cstdint>

namespace zn {

class DvrSvrCtx;

constexpr uint32_t kMostRemoteUsers = 10;

void apply_setup_change(DvrSvrCtx& context, int type);

// Gives the records the names by which the event log tells of their changes.
void add_setup_names(DvrSvrCtx& context);

}  // namespace zn
