#include "gui/engine/core/ctrl_skin_engine.h"

#include "gui/engine/drawings/drawing.h"
#include "gui/engine/drawings/fonts.h"
#include "gui/engine/drawings/mem_dc.h"
#include "gui/engine/helpers/engines.h"
#include "gui/engine/helpers/windows.h"
#include "gui/engine/loaders/loaders.h"
#include "gui/engine/popups/tool_tip_ctrl.h"
#include "gui/res/res_mgr.h"
#include "gui/res/vocabulary.h"
#include "platform/desktop/classes/window_dc.h"

namespace zn {
namespace {

void load_drawings(CtrlSkinEngine& control, const ResControl& element) {
    control.LoadDrawing(element.GetBrdDrId(), kDrawBorder);
    control.LoadDrawing(element.GetScrlDrId(), kDrawScrlBar);
    control.SetDrawing(MakeDrawing(element.GetDrId(), kDrawOwn, element.GetCtrlType() | kWndCtrl));
    for (const ResChildDrawing* part : element.GetChildDrList()) {
        const uint32_t slot = GetChildDrId(part->GetId());
        if (!slot) continue;
        control.LoadDrawing(part->GetScrlDrId(), kDrawScrlBar, slot);
        control.SetDrawing(MakeDrawing(part->GetDrId(), kDrawOwn), slot);
    }
}

void load_tips_and_polygons(CtrlSkinEngine& control, const ResControl& element) {
    if (element.GetToolTip() && control.EnableToolTip(1))
        control.GetToolTipCtrl()->AddSkinTool(control.GetWnd(), element.GetToolTip());
    for (const ResPolygon* polygon : element.GetPolygonList()) {
        const std::vector<POINT> points = polygon->GetRgnPoint();
        const bool taken = polygon->GetId() && !points.empty() &&
                           control.OnSkinPolygon(Id(polygon->GetId()), points, polygon->GetIndex(),
                                                 LoadStringW(polygon->GetToolTip()));
        if (taken && control.EnableToolTip(1))
            control.GetToolTipCtrl()->AddCallbackTool(control.GetWnd());
    }
}

}  // namespace

void CtrlSkinEngine::LoadSkin() {
    if (!GetWndId()) return;
    if (!GetSkinDesc()) SetSkinDesc(res_mgr().GetControl(StrId(GetWndId())));
    const auto* const element = res_cast<ResControl>(GetSkinDesc());
    if (!element) return;
    const HFONT font = LoadFont(element->GetFontId());
    SetWndFont(font ? font : GetWndFont());
    SetBorder(element->GetBrdRect());
    load_drawings(*this, *element);
    SetFontSet(LoadFontSet(element->GetFontSetId()));
    load_tips_and_polygons(*this, *element);
}

void CtrlSkinEngine::OnInit(InitEvent* event) {
    SkinEngine::OnInit(event);
    LoadSkin();
}

void CtrlSkinEngine::OnDraw(DrawEvent* event) {
    GetWnd()->DefWindowProc(WM_PAINT, as_param(event->dc->m_hDC), 0);
}

int CtrlSkinEngine::OnReflectNotify(NotifyEvent* event) {
    if (event->header->code != NM_CUSTOMDRAW) return SkinEngine::OnReflectNotify(event);
    auto* const draw = reinterpret_cast<NMCUSTOMDRAW*>(event->header);
    CustomDrawExEvent custom{CDC::FromHandle(draw->hdc), draw, GetDrawing(kDrawOwn), GetFontSet()};
    event->result = OnCustomDrawEx(&custom);
    return 1;
}

int CtrlSkinEngine::OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result) {
    if (message != WM_PAINT) return SkinEngine::OnPreWndMsg(message, wParam, lParam, result);
    *result = 0;
    CPaintDC screen(GetWnd());
    ClippingEvent clipping{&screen};
    OnClipping(&clipping);
    if (IsNativeDraw()) {
        draw_client(screen);
    } else if (RECT invalid; screen.GetClipBox(&invalid)) {
        MemDC hidden(&screen, &invalid);
        hidden.FillSolidRect(&invalid, GetDefBkgndColor());
        draw_client(hidden);
    }
    return 1;
}

int CtrlSkinEngine::SendCommand(uint32_t code, uint32_t id) {
    const CmdEvent command{code, id ? id : window_id(hwnd()), hwnd()};
    return SendParentCmd(&command);
}

Param CtrlSkinEngine::SendNotify(NMHDR* header, int to_buddy) {
    const HWND window = hwnd(), buddy = to_buddy ? GetBuddyWnd() : nullptr;
    if (!window) return 0;
    const uint32_t id = window_id(window);
    if (!header->hwndFrom) *header = {window, id, header->code};
    const Param answer =
        send_message(parent_or_owner(window), WM_NOTIFY, header->idFrom, as_param(header));
    if (buddy) send_message(buddy, kMsgBuddyNotify, id, as_param(header));
    return answer;
}

Param CtrlSkinEngine::Notify(int32_t code, int index, Param data) {
    NMCTRL record{{nullptr, 0, code}, index, data};
    return SendNotify(&record.hdr);
}

void CtrlSkinEngine::SubclassWnd(const CWnd* native, CWnd* control) {
    const HWND window = CWnd::handle_of(native);
    if (!window || !control || !control->SubclassWindow(window)) return;
    call_engine(window, [](SkinEngine& engine) {
        InitEvent event;
        engine.OnInit(&event);
        if (engine.IsExistNonClient()) engine.RecalcNc();
        return 0;
    });
}

DrawnCtrl::DrawnCtrl(uint32_t type, const char16_t* name)
    : Skinned(type), class_name_(std::u16string(u"ZNGUI_") + name) {
    RegWndClass(class_name());
}

bool DrawnCtrl::Create(uint32_t style, const RECT& rect, CWnd* parent, uint32_t id) {
    // A popup, such as a calendar that drops down, is no child.
    return CreateEx(0, class_name(), nullptr, style & WS_POPUP ? style : style | WS_CHILD, rect,
                    parent, id);
}

}  // namespace zn
