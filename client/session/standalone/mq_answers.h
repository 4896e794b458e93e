// Turns a stand-alone recorder's answers into those that consoles know from a recorder of ours. The
// functions with an optional result return none when the answer makes no sense.
#pragma once

#include "client/session/standalone/mq_protocol.h"
#include "media/records/stream_header.h"
#include "services/packets/account_bodies.h"
#include "services/packets/status_bodies.h"
#include "services/packets/store_bodies.h"

namespace zn::mq {

// An accepted login with all rights, except those for what such a recorder can't do.
PKB_LOGIN_RSP accepted_login();
// Also returns none when the recorder is of an unknown model.
std::optional<PKB_SVR_INFO_RSP> server_info(PacketView model_block, const std::u16string& name);
bool is_whole_block(uint32_t block, size_t length);  // whether camera_setup takes this block
std::optional<PKB_GET_CFG_RSP> camera_setup(PacketView camera_block, PacketView picture_block);
std::optional<PKB_TIMELINE_RSP> timeline(PacketView answer);
STREAMHDR picture_header(const PictureHead& picture, size_t length, strmdir direction);

}  // namespace zn::mq
