/*
 * Hands notices to two callers, one for emergency monitors and one for backup consoles. Each
 * notice goes with two functions: the first gives it to a program that is already connected and
 * tells whether there was one, and the second makes the packet for a new connection. An emergency
 * notice gets its passport only in these functions, because a passport is bound to an address or a
 * login.
 */
#include "server/engine/network/senders.h"

#include <algorithm>

#include "common/text/address_text.h"
#include "common/time/clocks.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/network/peers/client.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/network/peers/passports.h"
#include "server/engine/network/peers/refusals.h"

namespace zn {
namespace {

PacketBytes packet_of(PKB_EMG_MONITOR_ASK notice, const ZNGUID& passport) {
    notice.passport = passport;
    return make_packet(kNotifyEmergencyMonitor, write_body(notice));
}

}  // namespace

Senders::Senders(DvrSvrCtx& ctx, Passports& passports, Refusals& refusals, Connections& connections)
    : ctx_(ctx),
      passports_(passports),
      monitors_(connections,
                [&ctx](const std::u16string& host) {
                    ctx.log().WriteLog(kLogCritical, kLogNetwork,
                                       u"The emergency monitor %s could not be called.", host);
                }),
      backup_consoles_(connections, [&](const std::u16string& host) {
          // Goes through the same daily limit of texts as refused logins. Past the limit, the
          // general text without an address is logged, so ever new addresses cannot fill the log.
          // Refusals is held by reference here and must outlive this object.
          const std::u16string text =
              platform::format(u"The backup console at %s could not be called.", host);
          ctx.log().WriteLog(kLogNormal, kLogNetwork, u"%s",
                             refusals.IsTold(text, hqtime_now_ms())
                                 ? text
                                 : u"Backup consoles could not be called, at many addresses.");
      }) {}

void Senders::ToEmergencyMonitor(const CalledMonitor& monitor, const PKB_EMG_MONITOR_ASK& notice) {
    // The functions hold copies of the monitor and the notice, since they may run after this
    // method has returned.
    monitors_.Send(monitor.host, monitor.port,
                   {[=, this](uint32_t address) { return TellConnectedMonitor(address, notice); },
                    [=, this](uint32_t address) {
                        return packet_of(notice, passports_.ForEmergency(monitor, address));
                    }});
}

// Gives the notice to a console that is connected from the monitor's address and has asked for such
// notices. Anybody behind the same router may have asked. So it must be a user who may see
// everything that the monitor is shown, and he gets his own passport.
bool Senders::TellConnectedMonitor(uint32_t address, const PKB_EMG_MONITOR_ASK& notice) {
    // Has a bit for each camera that is not covert. With 4 cameras and a covert camera 1, it is
    // 0b1111 without 0b0010, so 0b1101. The shift is done in 64 bits because 32 cameras would
    // shift a 32-bit number out of its range.
    const uint32_t shown = ~covert_cameras(ctx_) & ((uint64_t{1} << ctx_.GetCamCount()) - 1);
    const auto clients = ctx_.clients().All();
    const auto found = std::ranges::find_if(clients, [&](const auto& c) {
        // The last condition fails if even one shown camera is missing from the user's own. With
        // 0b1101 shown, a user who sees 0b1100 is passed over.
        return c->address() == address && c->is_console() && !c->has_ended() &&
               c->ask_flags & kAskEmergencyMonitor && !(shown & ~c->visible);
    });
    if (found == clients.end()) return false;
    (*found)->Push(packet_of(notice, passports_.ForLogin(*found)));
    return true;
}

void Senders::ToBackupConsole(uint32_t address, const PacketBytes& packet) {
    // The size counts the final zero too: 16 characters, enough for the longest address.
    char16_t host[sizeof "255.255.255.255"];
    ipv4toaddr(host, std::size(host), address);
    const auto tell_connected = [=, this](uint32_t) {
        const auto is_backup_console = [&](const ZnClient& c) {
            // Only connections that the recorder itself has made to the console's port will do.
            // One with a media login is passed over, since the notice would come between the
            // packets of its stream.
            return c.is_outgoing() && c.address() == address &&
                   c.peer_port() == kBackupConsolePort && !c.media_login;
        };
        // False when no such connection exists, and then the console has to be called.
        return ctx_.clients().PushToFirst(is_backup_console, packet);
    };
    backup_consoles_.Send(host, kBackupConsolePort,
                          {tell_connected, [=](uint32_t) { return packet; }});
}

}  // namespace zn
