#include "server/engine/requests/request.h"

#include "platform/windows/message.h"
#include "server/engine/network/handler.h"
#include "services/identity/messages.h"

namespace zn {

bool Request::Send(PacketView body, PacketResult result) {
    client.SendPacket(make_packet(response_to(code), body, result));
    return true;
}

void Request::AnnounceSaved(uint16_t type) const {
    platform::post_message(platform::HWND_BROADCAST, g_uUpdateSetupMsg,
                           setup_change(handler.port(), type), kLocalAddress);
}

}  // namespace zn
