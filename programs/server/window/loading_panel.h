// A small window whose growing row of dots shows that the recorder is busy with its recordings.
#pragma once

#include "app/common/shared/panel_basics.h"

namespace zn {

class SvrDbLoadingPanel : public Panel {
 public:
    SvrDbLoadingPanel() : Panel(1, u"IDP_SVR_DBLOADING") {}

    // Null stands for the text IDS_DBLOADING.
    void SetText(const char16_t* text) { text_ = text ? text : u""; }

    void OnInit(InitEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    void OnOK() override {}
    void OnCancel() override {}

 private:
    std::u16string text_;
    size_t dots_ = 0;
};

}  // namespace zn
