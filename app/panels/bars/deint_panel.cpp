#include "app/panels/bars/deint_panel.h"

#include "app/panels/shared/panel_help.h"
#include "client/media/display/display.h"
#include "gui/engine/frames/frame.h"

namespace zn {
namespace {

constexpr char16_t kName[] = u"IDP_DEINT";
// In the order of MdDisp::DeintFilter.
constexpr const char16_t* kMethods[] = {u"IDC_DEINT_OFF", u"IDC_DEINT_1", u"IDC_DEINT_2",
                                        u"IDC_DEINT_3", u"IDC_DEINT_4"};
constexpr POINT kFromCorner{5, 40};

bool shows_both_fields(MdDisp& display, std::optional<uint16_t> resolution) {
    constexpr uint16_t kSizeBits = 0xF, kFullSize = 4;
    const int position = display.GetFullViewPos();
    if (position < 0 || display.IsLiveView(position)) return false;
    VIDDATFMT format{};
    if (!resolution) display.GetKeptImg(position, format);
    return (resolution.value_or(format.resolution) & kSizeBits) == kFullSize;
}

Panel* open_panel(Frame& frame) {
    auto panel = std::make_unique<DeintPanel>();
    return panel->Create(&frame, kName) && frame.AddWnd(panel.get()) ? panel.release() : nullptr;
}

}  // namespace

void DeintPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    check_button(*this, kMethods[MdDisp::kDeintNone], true);
}

int DeintPanel::OnCommand(CmdEvent* event) {
    for (int filter = 0; filter < std::ssize(kMethods); ++filter) {
        if (event->code == BN_CLICKED && event->id == Id(kMethods[filter]))
            return SendCmd(kCmdDeinterlace, filter), 1;
    }
    return 0;
}

void update_deint_panel(MdDisp& display, std::optional<uint16_t> resolution) {
    Frame* const frame = GetFrame();
    if (!frame) return;
    const bool wanted = shows_both_fields(display, resolution);
    CWnd* panel = frame->GetWndItem(kName);
    if (wanted != (panel != nullptr)) display.SetDeintFilter(MdDisp::kDeintNone);
    if (!wanted) return void(frame->RemWnd(kName, 1));
    if (!panel && !(panel = open_panel(*frame))) return;

    RECT whole;
    display.GetDispRect(whole);
    frame->ScreenToClient(&whole);
    const CSize size = panel_size(kName);
    const POINT corner{whole.right - kFromCorner.x, whole.bottom - kFromCorner.y};
    panel->MoveWindow({corner.x - size.cx, corner.y - size.cy, corner.x, corner.y});
    panel->ShowWindow(SW_SHOW);
}

}  // namespace zn
