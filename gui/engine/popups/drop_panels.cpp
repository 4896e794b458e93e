// Panels as drop-downs.
#include "gui/engine/core/skin_engine.h"
#include "gui/engine/helpers/windows.h"
#include "gui/engine/panels/panel.h"
#include "gui/res/ids.h"

namespace zn {
namespace {

// Makes a panel with its window, not yet shown.
Panel* make_drop_panel(const char16_t* name, const CWnd* anchor) {
    std::unique_ptr<Panel> panel(name && anchor ? NewPanel(name) : nullptr);
    if (!panel) return nullptr;
    panel->SetPopup(1);
    return panel->Create(nullptr, Id(name)) ? panel.release() : nullptr;
}

}  // namespace

void SkinEngine::ShowDropPanel(Panel* panel, HWND notify, CWnd* anchor, POINT at) {
    if (!panel || !anchor) return;
    panel->SetNotifyWnd(notify);
    zn::Redraw(anchor->m_hWnd);
    const CRect wanted(at, CRect(window_rect(panel->m_hWnd)).Size());
    ShowDropWnd(panel, wanted, CRect(window_rect(anchor->m_hWnd)));
}

void SkinEngine::ShowDropPanel(Panel* panel, HWND notify, CWnd* anchor, DropPlace place) {
    if (!panel || !anchor) return;
    const CRect own = window_rect(panel->m_hWnd), from = window_rect(anchor->m_hWnd);
    POINT at = from.TopLeft();
    if (place == DropPlace::kLeft) at.x -= own.Width();
    if (place == DropPlace::kAbove) at.y -= own.Height();
    if (place == DropPlace::kRight) at.x = from.right;
    if (place == DropPlace::kBelow) at.y = from.bottom;
    ShowDropPanel(panel, notify, anchor, at);
}

void SkinEngine::ShowDropPanel(const char16_t* name, HWND notify, CWnd* anchor, POINT at) {
    ShowDropPanel(make_drop_panel(name, anchor), notify, anchor, at);
}

void SkinEngine::ShowDropPanel(const char16_t* name, HWND notify, CWnd* anchor, DropPlace place) {
    ShowDropPanel(make_drop_panel(name, anchor), notify, anchor, place);
}

}  // namespace zn
