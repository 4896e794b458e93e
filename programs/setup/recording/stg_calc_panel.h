// The storage calculator: how long a disk lasts, or how large it must be. It begins with the
// settings of the first schedule type, and saves nothing.
#pragma once

#include "config/records/cameras.h"
#include "programs/setup/page/cameras/camera_table.h"
#include "programs/setup/page/setup_panel.h"

namespace zn {

class StgCalcPanel : public SetupPanel {
 public:
    StgCalcPanel();

    int OnNotify(NotifyEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    void prepare() override;
    void show() override;
    void read() override {}
    void enable(bool on) override;

    void enable_fields();
    void show_time(double a_day, double gigabytes);
    void OnCalculate();

    Shown<cfgSET_CAMABILITY> types_{*this};
    CameraTable table_;
};

}  // namespace zn
