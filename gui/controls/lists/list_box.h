// The native list box, painted from the skin. Its items are those of ItemCtrl.
#pragma once

#include "gui/controls/lists/item_ctrl.h"

namespace zn {

class ImgList;

using tagListBoxItem = CtrlItem;

class ListBox : public ItemCtrl<CListBox> {
 public:
    ListBox() : ItemCtrl(kCtrlListBox) {}

    // Row n shows image n. The images still belong to the caller. Returns the previous images.
    const ImgList* SetImgList(const ImgList* images);
    const ImgList* GetImgList() const { return images_; }
    int GetSelItem() const { return GetCurSel(); }

    void OnPreInit(PreInitEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    void OnMeasureItem(MeasureItemEvent* event) override;
    void OnCustomDraw(CustomDrawEvent* event) override;

 protected:
    static constexpr int kInset = 2;

 private:
    const ImgList* images_ = nullptr;
};

}  // namespace zn
