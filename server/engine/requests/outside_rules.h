// What users on other PCs may have this one do: the recorder and the backup console write, copy and
// call as its owner, wherever a record or an order says.
#pragma once

#include "server/engine/requests/request.h"
#include "services/packets/store_bodies.h"

namespace zn::requests {

// Whether a backup may go there: onto a drive that is offered for backups, and not among the
// programs. `medium` is a bit of drivetype.
bool is_fit_target(DvrSvrCtx& ctx, uint32_t medium, const std::u16string& path);
// Whether the record, as the image in which it travels, may be saved as far as its paths, cameras
// and addresses go. An entry that was there may stay, whoever has brought it.
bool is_fit_record(const Request& request, uint32_t type, const PacketBytes& image);

PKB_DEV_INFO_RSP offered_devices(DvrSvrCtx& ctx);

}  // namespace zn::requests
