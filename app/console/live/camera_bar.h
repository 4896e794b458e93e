// The row of buttons for the cameras, and its label. The buttons follow the current recorder's
// context in the idle update.
#pragma once

#include <vector>

#include "gui/engine/panels/panel.h"
#include "services/identity/server_info.h"

namespace zn {

class AppCtx;

constexpr int kSmallRecorder = 8;  // cameras, or alarm inputs

// The current recorder; null while nobody is logged in.
const AppCtx* watched_recorder();

// IDP_CAM_LBL, the label of the cameras' row. Its colour shows when the cameras are not in their
// usual views (camera 1 in the first, and so on). A double click puts them back there.
class CameraLabelPanel : public Panel {
 public:
    void SetAllCamsShown(int in_order);
    int OnNotify(NotifyEvent* event) override;

 private:
    COLORREF own_colour_ = 0;
    bool in_order_ = true;
};

// A row of numbered controls, the first of which is 1. For a recorder that has only eight, the
// other controls are hidden and the row is laid out anew.
class NumberedRow : public Panel {
 public:
    void OnInit(InitEvent* event) override;
    const CmdMap* GetCmdMap() const override;

 protected:
    using Count = uint16_t tagServerInfo::*;
    NumberedRow(const char16_t* pattern, Count count) : pattern_(pattern), count_(count) {}

    int index_of(uint32_t id) const;  // -1 for none of them

    std::vector<uint32_t> ids_;

 private:
    void OnServerInfo(Param info, Param);

    const char16_t* const pattern_;
    const Count count_;
};

// IDP_CAM: a click on a camera's button shows only this camera. The button can be dragged onto a
// view.
class CameraRow : public NumberedRow {
 public:
    CameraRow() : NumberedRow(u"IDC_CAM_%02d", &tagServerInfo::cameras) {}

    void onIdleUpdUI() override;
    int OnKeyPress(KeyEvent*) override { return 1; }  // keeps keys from moving the focus
    int OnCommand(CmdEvent* event) override;
    int OnNotify(NotifyEvent* event) override;
};

}  // namespace zn
