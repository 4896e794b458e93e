// Builds a frame's window, with its panels, from a frame element of the skin.
#include "gui/controls/signs/blank_ctrls.h"
#include "gui/engine/docking/dock_split.h"
#include "gui/engine/engine.h"
#include "gui/engine/frames/frame_skin_engine.h"
#include "gui/engine/helpers/utilities.h"
#include "gui/engine/panels/panel.h"
#include "gui/res/res_mgr.h"

namespace zn {

int FrameSkinEngine::_LoadFrame(const char16_t* name) {
    const ResFrame* const element = res_mgr().GetFrame(name);
    if (!element || !docks_) return 0;
    frame_id_ = Id(name);
    SetSkinDesc(element);

    LoadFontRes();
    if (const HFONT font = LoadFont(element->GetDefFontId())) SetDefFont(font);
    load_look(*element);
    LoadDrawing(element->GetToolTipDrId(), kDrawToolTip);
    SetMinSize(element->GetMinSize());
    SetMaxSize(element->GetMaxSize());
    take_size(element->GetRsz());

    for (const ResDockSplit* docks : element->GetChildDockSplitList()) {
        if (docks->GetId()) load_docks(*docks);
    }
    load_free_panels(*element);
    if (const ResStatusbar* bar = element->GetStatusbar()) load_status_bar(*bar);

    RecalcNc();
    RecalcLayout(1, 1);
    RedrawNc(0);
    return 1;
}

void FrameSkinEngine::switch_frame(const char16_t* name, bool remove_windows) {
    if (!res_mgr().GetFrame(name)) return;
    {
        LockWnd lock(GetWnd());
        UnloadFrame(remove_windows);
        _LoadFrame(name);
    }
    redraw_window(hwnd(), nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
    set_focus(hwnd());
}

// Shows a panel. Makes it first, unless it is left from an earlier frame element.
bool FrameSkinEngine::show_panel(const char16_t* name, const ResPanel* element) {
    if (!element) return false;
    Panel* panel = GetCtrl<Panel>(name);
    if (!panel) panel = add_child_panel(*this, name, element);
    if (!panel) return false;
    panel->SetNotifyWnd(hwnd());
    panel->ShowWindow(SW_SHOW);
    return true;
}

void FrameSkinEngine::load_docks(const ResDockSplit& element) {
    docks_->SetOffset(element.GetOffset());
    docks_->SetTrackingContent(element.GetTrackingEffect());
    docks_->SetSplitSize(element.GetSplitSize());
    for (const ResDock* dock : element.GetChildDockList()) {
        const char16_t* const panel = dock->GetPanelId();
        if (!dock->GetId() || (panel && !show_panel(panel, find_panel_element(panel)))) continue;
        load_splits(*dock,
                    docks_->Docking(Id(panel), dock->GetSide(), dock->GetPanelSize(),
                                    dock->GetSplitter(), dock->GetMinSize(), dock->GetMaxSize()));
    }
}

void FrameSkinEngine::load_splits(const ResDock& element, int dock) {
    for (const ResSplit* split : element.GetChildSplitList()) {
        const int index = split->GetId() ? docks_->InnerDocking(dock, 0, split->GetSep()) : -1;
        if (index < 0) continue;
        for (const ResInner* inner : split->GetChildInnerList()) {
            const char16_t* const panel = inner->GetPanelId();
            if (!inner->GetId() || !show_panel(panel, find_panel_element(panel))) continue;
            docks_->InnerDocking(index, Id(panel), inner->GetPanelSize(), inner->GetSplitRule(),
                                 inner->GetMinSize(), inner->GetMaxSize());
        }
    }
}

void FrameSkinEngine::load_free_panels(const ResFrame& element) {
    for (const ResPanel* panel : element.GetChildPanelList()) {
        ResRcRule rule;
        if (panel->GetId() && show_panel(panel->GetId(), panel) && panel->GetRsz(rule))
            GetRszRule()->AddRule(Id(panel->GetId()), rule);
    }
}

void FrameSkinEngine::load_status_bar(const ResStatusbar& element) {
    const uint32_t id = Id(element.GetId());
    if (id && !IsExistWnd(id)) {
        auto bar = std::make_unique<StatusBar>();
        if (!bar->Create(WS_CHILD, {}, GetWnd(), id)) return;
        bar->LoadDrawing(element.GetDrId(), kDrawOwn);
        for (const ResStatusbarItem* given : element.GetChildStatusbarList()) {
            tagStatusItem item{0, Id(given->GetPanelId()), 0, given->GetStatusbarRule()};
            if (item.panel_id) item.mask |= tagStatusItem::kPanelId;
            if (item.rule.value()) item.mask |= tagStatusItem::kRule;
            bar->AddItem(&item);
        }
        AddWnd(bar.release());
    }
    if (!IsExistWnd(id)) return;
    GetWndItem(id)->ShowWindow(SW_SHOW);

    const int height = element.GetHeight();
    GetRszRule()->AddRule(id, {0, {kRuleOpposite, height}, kFillRule.right, kFillRule.bottom});
    RECT offset = docks_->GetOffset();
    offset.bottom += height;
    docks_->SetOffset(offset);
}

}  // namespace zn
