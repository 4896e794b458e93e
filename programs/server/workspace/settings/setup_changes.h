// What the program does when a record of the settings was saved: it applies what only a program can
// (the PC's address, its language, dynamic DNS), and tells the consoles. All else is in the
// recorder's table, server/engine/context/settings/record_table.cpp.
#pragma once

#include <cstdint>

namespace zn {

class DvrSvrCtx;

constexpr uint32_t kMostRemoteUsers = 10;

void apply_setup_change(DvrSvrCtx& context, int type);

}  // namespace zn
