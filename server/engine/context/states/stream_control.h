// The rate, size and quality in which consoles on other PCs get each camera live.
#pragma once

#include <array>

#include "common/sync/cs.h"
#include "common/types.h"
#include "config/records/network.h"
#include "media/base/qualities.h"
#include "server/engine/context/context.h"

namespace zn {

// For a camera outside 0 to 31 everything is 0.
class StreamControl {
 public:
    StreamControl();
    void SetTrsStreamControl(const cfgSET_NETSTREAM& streams);

    // When false, the camera goes out as it is recorded.
    bool IsUseNetStreamControl(int camera) const { return Item(camera).bUse; }
    int GetTrsFramerate(int camera) const { return Item(camera).uFrameRate; }
    SIZE GetTrsResolution(int camera) const;  // 0 x 0 when its code names no size
    int GetTrsQuality(int camera) const { return quality_of_code(Item(camera).vqtQuality); }

 private:
    cfgSET_NETSTREAM_ITEM Item(int camera) const;

    mutable Cs lock_;
    std::array<cfgSET_NETSTREAM_ITEM, kMostCameras> items_;
};

}  // namespace zn
