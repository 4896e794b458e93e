// The native combo box, painted from the skin. Its items are those of ItemCtrl; its selection and
// its commands are CComboBox's.
#pragma once

#include "gui/controls/lists/item_ctrl.h"
#include "platform/drawing/classes/image_list.h"

namespace zn {

using tagComboBoxItem = CtrlItem;

class ComboBox : public ItemCtrl<CComboBox> {
 public:
    ComboBox() : ItemCtrl(kCtrlComboBox) {}

    // The list of images still belongs to the caller.
    void SetImgList(const CImageList* images) { images_ = images; }
    const CImageList* GetImgList() const { return images_; }

    void OnPreInit(PreInitEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    void OnMeasureItem(MeasureItemEvent* event) override;
    void OnCustomDraw(CustomDrawEvent* event) override;
    int OnCommand(CmdEvent* event) override;

 private:
    void paint_item(HDC dc, const CtrlItem& item, RECT rect) const;

    const CImageList* images_ = nullptr;
};

}  // namespace zn
