#include "store/blockdb/core/stop_frame.h"

#include "platform/windows/message.h"

namespace zn {

void broadcast_stop_frame() {
    static const uint32_t message = platform::register_message(u"ZN_STOP_FRAME_MSG");
    platform::post_message(platform::HWND_BROADCAST, message, 0, 1);
}

}  // namespace zn
