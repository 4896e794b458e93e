// What is being changed in the setup console goes with the login of whoever does it.
#pragma once

namespace zn {

// Before he is logged out: asks him when something would be lost. False: he wants to keep it.
bool may_lose_settings();

}  // namespace zn
