// How many views a console shows until its user wants others.
#pragma once

namespace zn {

class AppCtx;

// The first division that holds all cameras in use that this user may see, each in its own place
// among `cameras`.
int usual_division(const AppCtx& recorder, int cameras);

}  // namespace zn
