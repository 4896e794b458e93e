// Connects the pages with the current recorder.
#pragma once

#include "programs/setup/page/setup_line.h"

namespace zn {

class AppCtx;
struct cfgSET_CAMERA;

// A user without the right to open this console has no right at all here, because anybody can start
// its program.
class RecorderLine : public SetupLine {
 public:
    RecorderLine() { set_setup_line(this); }
    ~RecorderLine() override { set_setup_line(nullptr); }

    int IsUserPms(int right) const override;
    int GetUserPms(Bitmask256& rights) const override;
    int GetCamCount() const override;
    int GetArmInCount() const override;
    int GetArmOutCount() const override;
    int GetAudCount() const override;
    int Load(int type) override;
    int LoadSync(int type, void* record) override;
    int SaveSync(int type, const void* record, int last) override;
    void SystemRebooting() override;
};

// Keeps the cameras' names for the pages that only show them.
void take_camera_names(AppCtx& recorder, const cfgSET_CAMERA& cameras);

}  // namespace zn
