// The consoles of one PC keep to the same recorders, and take over the new port or password that a
// recorder tells. Functions that need the context manager do nothing without one.
#pragma once

#include "app/context/recorders/app_ctx.h"
#include "services/packets/notification_bodies.h"

namespace zn {

// Call this after a login. Posts g_uConnectMsg to all consoles, unless `context` is an opened
// backup folder.
void announce_connection(const AppCtx& context);
// Handlers of g_uConnectMsg and g_uDisconnectMsg. They ignore what this console itself has sent.
void follow_connection(Param sender, Param item);
void follow_disconnection(Param sender, Param item);

// For a timer of this period: drops the first recorder whose session is closed, and tells the other
// consoles.
constexpr uint32_t kSweepPeriodMs = 30'000;
void sweep_lost_recorder();

// For kNotifyNetChange: the context gets its new port, and so a new key, or the new password.
// False when nothing has changed.
bool apply_net_change(const ipkey& key, const PKB_NET_INFO_CHG_ASK& change);

}  // namespace zn
