// Limits what users on other PCs may make this PC do, and what they may know of it. The recorder
// and the backup console write, copy and call with the rights of this PC's owner, to wherever a
// record or an order says.
#pragma once

#include "server/engine/network/peers/access.h"
#include "services/packets/store_bodies.h"

namespace zn {

class ServerSettings;

struct Outsider {
    DvrSvrCtx& ctx;
    const Access& access;
};

// The limits for one record of the settings. Each record has them in its row of record_table.cpp.
struct OutsideRule {
    // Whether the user may save this record, by the paths, cameras and addresses in it. Entries
    // that were there before may stay, whoever has made them. Null: nothing in the record matters.
    bool (*is_fit)(const Outsider& user, const void* record);
    // The record's image without its secrets, for users who may load it but not save it. Null: it
    // has no secrets.
    PacketBytes (*image_for_others)(ServerSettings& settings);
};

constexpr OutsideRule kOpen = {nullptr, nullptr};
extern const OutsideRule kCameraRule, kNetworkRule, kLogRule, kBackupRule, kMailRule,
    kMailGroupsRule, kMailUsersRule, kCallRule;

namespace requests {

// Whether a backup that an outsider wants may go there: onto a drive that he is offered, and not
// among the programs. `medium` is a bit of drivetype.
bool is_fit_target(DvrSvrCtx& ctx, uint32_t medium, const std::u16string& path);

// The drives for backups. Only programs of this PC are offered the system's drive: others could
// fill it, and the recorder needs it.
PKB_DEV_INFO_RSP offered_devices(DvrSvrCtx& ctx, bool is_local);

}  // namespace requests
}  // namespace zn
