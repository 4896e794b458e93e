// Motion detection and object watch of all cameras. The scheduler makes both and shows them the
// pictures; the context has them reload when a record that they depend on was saved.
#pragma once

namespace zn {

class MotionDetectControl {
 public:
    static MotionDetectControl* GetInstance();  // null without a scheduler
    // Pictures wait for a reload by themselves: there is no need to pause for it.
    void ReloadMotionDetect();
};

class ObjWchControl {
 public:
    static ObjWchControl* GetInstance();  // null without a scheduler
    void ReloadObjectWatch();
};

}  // namespace zn
