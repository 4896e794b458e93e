// Camera 1 in the first view, camera 2 in the second: the label of the cameras' row tells when that
// is not so. A user changes it by dropping cameras onto views.
#pragma once

#include "app/context/recorders/app_ctx.h"
#include "app/panels/shared/drags.h"
#include "platform/geometry.h"

namespace zn {

class LiveFrame;

// The live ones, in their order.
std::vector<UCAMID> cameras_of(const AppCtx& recorder);

class CameraOrder {
 public:
    explicit CameraOrder(LiveFrame& frame) : frame_(frame) {}

    void restore();
    void drop(const SvrItem& item, platform::POINT on_screen);
    void show();  // on the label

 private:
    bool holds() const;

    LiveFrame& frame_;
};

}  // namespace zn
