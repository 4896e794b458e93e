// The native list view with a header from the skin. Items, columns and notifications are
// CListCtrl's.
#pragma once

#include "gui/controls/lists/header_ctrl.h"
#include "platform/desktop/controls/list_view/list_view.h"

namespace zn {

class ListCtrl : public NativeCtrl<CListCtrl> {
 public:
    ListCtrl() : Skinned(kCtrlList) {}

    // Returns how many items are selected. `indexes` gets their indexes, followed by -1 and valid
    // until the next call; it is null when there are none.
    int GetSelItem(const int*& indexes);
    HeaderCtrl& header() { return header_; }

    void OnPreInit(PreInitEvent* event) override;
    void OnInit(InitEvent* event) override;
    void OnEnable(EnableEvent*) override {
        RedrawWindow(nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    }

 private:
    HeaderCtrl header_;
    std::vector<int> selection_;
};

// A list with a type and a window class of its own.
class ExplorerCtrl : public ListCtrl {
 public:
    ExplorerCtrl();
};

}  // namespace zn
