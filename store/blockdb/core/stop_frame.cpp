#include "store/blockdb/core/stop_frame.h"

namespace zn {

void broadcast_stop_frame() {}

}  // namespace zn
