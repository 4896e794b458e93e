// The order of the cameras on the screen: normally camera 1 is in the first view, camera 2 in the
// second. A user changes the order by dropping cameras onto views. While the order is not the
// normal one, the label beside the camera buttons has another colour.
#pragma once

#include "app/context/recorders/app_ctx.h"
#include "app/panels/shared/drags.h"
#include "platform/geometry.h"

namespace zn {

class LiveFrame;

// The live cameras of the recorder, in their order.
std::vector<UCAMID> cameras_of(const AppCtx& recorder);

class CameraOrder {
 public:
    explicit CameraOrder(LiveFrame& frame) : frame_(frame) {}

    void restore();
    void drop(const SvrItem& item, platform::POINT on_screen);
    void show();  // by the label's colour: whether the cameras are in order

 private:
    bool holds() const;

    LiveFrame& frame_;
};

}  // namespace zn
