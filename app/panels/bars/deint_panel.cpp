#include "app/panels/bars/deint_panel.h"

#include <utility>

#include "app/panels/shared/choices.h"
#include "app/panels/shared/panel_help.h"
#include "client/media/display/display.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/engine/layout/rsz_rule.h"

namespace zn {
namespace {

constexpr char16_t kBox[] = u"IDC_DEINT";
constexpr Choice kMethods[] = {{u"IDS_DEINT_OFF", MdDisp::kDeintNone},
                               {u"IDS_DEINT_1", MdDisp::kDeintOddLines},
                               {u"IDS_DEINT_2", MdDisp::kDeintEvenLines},
                               {u"IDS_DEINT_3", MdDisp::kDeintBlendOdd},
                               {u"IDS_DEINT_4", MdDisp::kDeintBlendEven}};

bool shows_both_fields(MdDisp& display, std::optional<uint16_t> resolution) {
    constexpr uint16_t kSizeBits = 0xF, kFullSize = 4;
    const int position = display.GetFullViewPos();
    if (position < 0 || display.IsLiveView(position)) return false;
    VIDDATFMT format{};
    if (!resolution) display.GetKeptImg(position, format);
    return (resolution.value_or(format.resolution) & kSizeBits) == kFullSize;
}

}  // namespace

void DeintPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    fill_choices(*this, kBox, kMethods);
}

void DeintPanel::offer(MdDisp& display, bool on) {
    ShowWindow(on ? SW_SHOW : SW_HIDE);
    if (std::exchange(offered_, on) == on) return;
    // In the watch console the panel lies over the lower end of the side bar's tabs. They get
    // shorter, so that their end stays in sight.
    if (Panel* const events = GetPanel(u"IDP_SRP_TAB")) {
        events->GetRszRule()->SetOffset({0, 0, 0, on ? client_rect(m_hWnd).bottom : 0});
        events->RecalcLayout(1, 1);
    }
    choose(*this, kBox, MdDisp::kDeintNone);
    display.SetDeintFilter(MdDisp::kDeintNone);
}

int DeintPanel::OnCommand(CmdEvent* event) {
    if (event->code != CBN_SELENDOK || event->id != Id(kBox)) return 0;
    return SendCmd(kCmdDeinterlace, chosen(*this, kBox, MdDisp::kDeintNone)), 1;
}

void update_deint_panel(MdDisp& display, std::optional<uint16_t> resolution) {
    if (auto* const panel = find_panel<DeintPanel>(u"IDP_DEINT"))
        panel->offer(display, shows_both_fields(display, resolution));
}

}  // namespace zn
