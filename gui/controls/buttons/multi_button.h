// Several buttons of any shape on one picture, as the arrows of a PTZ pad. Each part sends
// BN_PUSHED and BN_CLICKED under its own id, and has overlays that cover the whole control.
#pragma once

#include "gui/controls/buttons/button.h"

namespace zn {

class MultiButton : public RegionCtrl {
 public:
    MultiButton() : RegionCtrl(kCtrlMultiButton, u"MultiButton") {}

    // The points are coordinates in the picture IDDRI_MBT; two points are the corners of a
    // rectangle. `number` chooses the overlays IDDRI_MBT_n_HOVER, _PRESSED and _DISABLED.
    int AddButton(uint32_t id, const POINT* points, int count, int number, const char16_t* tip);
    int IsExistButton(uint32_t id) const { return regions_.IsExist(id); }

    // All answer 0 for an id that no part has.
    int IsPressButton(uint32_t id) const { return regions_.IsPressed(id, 1); }
    int IsEnableButton(uint32_t id) const { return IsExistButton(id) && !regions_.IsDisabled(id); }

    void OnPreInit(PreInitEvent* event) override;
    bool OnSkinPolygon(uint32_t id, std::span<const POINT> points, int index,
                       const char16_t* tip) override;
    void OnSize(SizeEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnMouseDblClk(MouseEvent* event) override;
    int OnNotify(NotifyEvent* event) override;
    std::u16string Describe() const override;  // a line for each part, "*" before one that is down

    // ---- Only for programs outside the suite
    int RemButton(uint32_t id);
    void RemAllButton();
    int GetButtonCount() const { return static_cast<int>(parts_.size()); }
    int PressButton(uint32_t id, int on);
    int EnableButton(uint32_t id, int on);
    // Only a rectangle shows its caption.
    int GetButtonText(uint32_t id, char16_t* text, int size);
    int SetButtonText(uint32_t id, const char16_t* text);

 private:
    struct Part {
        uint32_t id;
        std::vector<POINT> points;
        LookIds overlays;
        std::u16string caption, tip;
    };

    Part* find(uint32_t id);
    std::vector<POINT> outline(const Part& part) const;

    std::vector<Part> parts_;
};

}  // namespace zn
