// Changes in the setup console that are not saved yet are lost when their user is logged out.
#pragma once

namespace zn {

// Call this before a user is logged out. If changes would be lost, asks him. False when he wants to
// keep them.
bool may_lose_settings();

}  // namespace zn
