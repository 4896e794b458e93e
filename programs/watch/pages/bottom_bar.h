// The bar below the display: buttons that divide the display into views, a button for each camera,
// a lamp for each alarm input.
#pragma once

#include "app/console/live/camera_bar.h"

namespace zn {

// IDP_FUNC, the whole bar.
class WchFuncPanel : public Panel {
 public:
    const CmdMap* GetCmdMap() const override;

 private:
    void OnServerInfo(Param info, Param);
};

// IDP_SNS: a lamp is enabled while its input is active.
class WchSnsPanel : public NumberedRow {
 public:
    WchSnsPanel() : NumberedRow(u"IDC_SNS_%02d", &tagServerInfo::alarm_inputs) {}

    void onIdleUpdUI() override;
};

}  // namespace zn
