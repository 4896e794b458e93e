#include "server/engine/requests/request.h"

#include "common/ciphers/shared_keys.h"
#include "platform/windows/message.h"
#include "server/engine/context/log/server_log.h"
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

void Request::LogSaved(const char16_t* name) const {
    // A user who chooses a new password while he logs in is still connected as the guest.
    const std::u16string user = client.user();
    ctx.log().WriteLog(kLogNormal, kLogSetup, u"%s setup is changed by %s(ip:%s)", name,
                       user == shared_keys().guest_login ? u"guest" : user, client.address_text());
}

}  // namespace zn
