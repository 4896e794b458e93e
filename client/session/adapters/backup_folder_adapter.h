// Lets a native backup stand in for a recorder: answers the few requests that make sense for a
// backup.
#pragma once

#include "client/media/backup/native/native_reader.h"
#include "client/session/adapters/adapter.h"
#include "services/packets/store_bodies.h"

namespace zn {

class ZnbSvrAdapter : public SvrAdapter, public MdBakZnbr {
 public:
    // The body of the answer; none for what a backup cannot tell.
    std::optional<PacketBytes> Answer(uint32_t code, PacketView request);

 private:
    std::optional<PacketBytes> server_info();
    PacketBytes timeline(const PKB_RANGE_REQ& range);
    PacketBytes recorded_days(const PKB_RANGE_REQ& range);
    PacketBytes recorded_period();
};

}  // namespace zn
