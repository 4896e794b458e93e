#include "gui/controls/lists/list_ctrl.h"

#include "gui/engine/drawings/fonts.h"

namespace zn {

// Keeps the list from painting over its header.
void ListCtrl::OnPreInit(PreInitEvent* event) { event->create->style |= WS_CLIPCHILDREN; }

void ListCtrl::OnInit(InitEvent* event) {
    Skinned::OnInit(event);
    SubclassWnd(GetHeaderCtrl(), &header_);
    header_.SetDrawing(GetDrawing(kDrawOwn, IDCDR_LISTCTRL_HDRCTRL));
    header_.SetWndFont(DuplicateFont(GetFontFromId()));
    EnableScrlBar();
}

int ListCtrl::GetSelItem(const int*& indexes) {
    selection_.clear();
    do {
        selection_.push_back(
            GetNextItem(selection_.empty() ? -1 : selection_.back(), LVNI_SELECTED));
    } while (selection_.back() >= 0);
    const int count = static_cast<int>(selection_.size()) - 1;
    indexes = count ? selection_.data() : nullptr;
    return count;
}

ExplorerCtrl::ExplorerCtrl() {
    constexpr uint32_t kCtrlExplorer = 0x80003F0;  // no skin can name it
    SetWndType(kCtrlExplorer);
    window_class_ = u"ZNGUI_ExplorerCtrl";
    RegWndClass(window_class_);
}

}  // namespace zn
