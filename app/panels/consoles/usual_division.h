// How many views a console shows until its user wants others.
#pragma once

namespace zn {

class AppCtx;

// The smallest division that shows all cameras in use that this user may see. Each camera takes the
// place of its number, and only the first `cameras` count.
int usual_division(const AppCtx& recorder, int cameras);

}  // namespace zn
