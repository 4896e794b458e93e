// How many views a console shows until its user wants others.
#pragma once

namespace zn {

class AppCtx;

// The smallest division that shows all cameras in use that this user may see. Each camera has the
// view of its own number, so the cameras that are not shown leave gaps. Only the first `cameras`
// cameras count.
int usual_division(const AppCtx& recorder, int cameras);

}  // namespace zn
