// IDP_LOGO: the suite's name, or in its place what keeps the recorder from recording. The side
// bar's pages come and go, and this stays.
#pragma once

#include "app/common/shared/panel_basics.h"
#include "gui/controls/signs/label.h"

namespace zn {

class WchLogoPanel : public Panel {
 public:
    void OnInit(InitEvent* event) override {
        Panel::OnInit(event);
        if (auto* const label = GetCtrl<Label>(kTrouble)) label->SetMargin(12, 2, 4, 2);
        tell({});
    }

    void tell(const std::u16string& trouble) {
        SetChildWndText(kTrouble, trouble.c_str());
        show_ctrl(*this, kTrouble, !trouble.empty());
    }

 private:
    static constexpr char16_t kTrouble[] = u"IDC_TROUBLE";
};

}  // namespace zn
