// IDP_LOGO: the suite's name, or in its place what keeps the recorder from recording. The side
// bar's pages come and go, and this stays.
#pragma once

#include "app/common/shared/panel_basics.h"
#include "gui/controls/signs/label.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/desktop/classes/window_dc.h"

namespace zn {

class WchLogoPanel : public Panel {
 public:
    void OnInit(InitEvent* event) override {
        Panel::OnInit(event);
        if (auto* const label = GetCtrl<Label>(kTrouble))
            label->SetMargin(kMarginLeft, kMarginTop, kMarginRight, kMarginTop);
        tell({});
    }

    void tell(const std::u16string& trouble) {
        SetChildWndText(kTrouble, trouble.c_str());
        fit(trouble);
        show_ctrl(*this, kTrouble, !trouble.empty());
    }

 private:
    // Two lines have room as they are. The last words, "nothing is recorded", must not be cut.
    void fit(const std::u16string& trouble) {
        auto* const label = GetCtrl<Label>(kTrouble);
        if (!label) return;
        label->SetWndFont(LoadFont(u"IDF_SMALL"));
        const RECT area = client_rect(label->m_hWnd);
        RECT needed{0, 0, width_of(area) - kMarginLeft - kMarginRight, 0};
        CClientDC dc(label);
        dc.SelectObject(label->GetFontFromId());
        DrawString(dc, trouble.c_str(), trouble.size(), &needed,
                   kStringBlock | DT_CALCRECT | DT_NOPREFIX);
        if (height_of(needed) > height_of(area) - 2 * kMarginTop)
            label->SetWndFont(LoadFont(u"IDF_TINY"));
    }

    static constexpr char16_t kTrouble[] = u"IDC_TROUBLE";
    static constexpr int kMarginLeft = 12, kMarginTop = 2, kMarginRight = 4;
};

}  // namespace zn
