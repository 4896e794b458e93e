// IDP_QRY_OBJOPT: how small a change the object search notices. And IDP_QRY_OBJTOOL, the buttons
// for the area in which it looks.
#pragma once

#include "programs/playback/search/options/opt_panel.h"

namespace zn {

class QryObjOptPanel : public QryOptPanel {
 public:
    std::shared_ptr<QryOpt> GetOptions() override;

    void OnInit(InitEvent* event) override;
    void onIdleUpdUI() override;

 private:
    void show_sliders() override;
};

class QryObjToolPanel : public Panel {
 public:
    int OnCommand(CmdEvent* event) override;
    void onIdleUpdUI() override;
};

}  // namespace zn
