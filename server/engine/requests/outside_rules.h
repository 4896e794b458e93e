// What users on other PCs may have this one do: the recorder and the backup console write, copy and
// call as its owner, wherever a record or an order says. And what they may know of it.
#pragma once

#include "server/engine/network/peers/access.h"
#include "services/packets/store_bodies.h"

namespace zn {

class ServerSettings;

struct Outsider {
    DvrSvrCtx& ctx;
    const Access& access;
};

// Of a record of the settings. Each has one in its row of record_table.cpp.
struct OutsideRule {
    // Whether he may have the recorder go by it, as far as its paths, cameras and addresses go. An
    // entry that was there may stay, whoever has brought it. Null: it has none that matter.
    bool (*is_fit)(const Outsider& user, const void* record);
    // Its image without secrets, for those who may load and not save it. Null: it has none.
    PacketBytes (*image_for_others)(ServerSettings& settings);
};

constexpr OutsideRule kOpen = {nullptr, nullptr};
extern const OutsideRule kCameraRule, kNetworkRule, kLogRule, kBackupRule, kMailRule,
    kMailGroupsRule, kMailUsersRule, kCallRule;

namespace requests {

// Whether a backup that an outsider wants may go there: onto a drive that he is offered, and not
// among the programs. `medium` is a bit of drivetype.
bool is_fit_target(DvrSvrCtx& ctx, uint32_t medium, const std::u16string& path);

// The system's drive only to programs of this PC: with it he could fill what the recorder needs.
PKB_DEV_INFO_RSP offered_devices(DvrSvrCtx& ctx, bool is_local);

}  // namespace requests
}  // namespace zn
