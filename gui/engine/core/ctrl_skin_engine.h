// The engine of a control, and the two bases from which controls derive. A control loads its font,
// border, drawings and tip from its skin element, paints off the screen, and reports to its parent.
#pragma once

#include <span>

#include "gui/engine/core/skinned.h"
#include "gui/engine/vocabulary/control_types.h"

namespace zn {

// What most controls send by WM_NOTIFY. Each control's header says what index and data mean.
struct NMCTRL {
    NMHDR hdr{};
    int index = 0;
    Param data = 0;
};

class CtrlSkinEngine : public SkinEngine {
 public:
    explicit CtrlSkinEngine(uint32_t type) : SkinEngine(type) {}

    void LoadSkin() override;
    void OnInit(InitEvent* event) override;  // also calls LoadSkin
    void OnDraw(DrawEvent* event) override;  // paints as the native control would
    // The border is part of the control: a click on it counts.
    uint32_t OnNcHitTest(NcHitTestEvent*) override { return HTCLIENT; }
    int OnReflectNotify(NotifyEvent* event) override;
    int OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result) override;

    virtual HWND GetBuddyWnd() const { return nullptr; }
    // A spin control returns its previous buddy, a header or calendar returns the new one.
    virtual HWND SetBuddyWnd(HWND /*buddy*/, int /*flag*/) { return nullptr; }

    // A native control asks its parent for drawing, colours and measures. The parent hands the
    // request back to the control, which answers it here.
    virtual uint32_t OnCustomDrawEx(CustomDrawExEvent*) { return CDRF_DODEFAULT; }
    virtual void OnCustomDraw(CustomDrawEvent*) {}
    virtual HBRUSH OnCtlColor(CtlColorEvent*) { return nullptr; }
    virtual void OnMeasureItem(MeasureItemEvent*) {}

    // Offers the control a polygon of its skin element. A control that uses it answers true, and is
    // later asked for the tip: see ToolTipCtrl.
    virtual bool OnSkinPolygon(uint32_t /*id*/, std::span<const POINT>, int /*index*/,
                               const char16_t* /*tip*/) {
        return false;
    }

    // These three send to the parent, which may remove the control meanwhile: hwnd() is then null.
    //
    // Sends under the control's own id when `id` is 0. 1 when the parent answered 0.
    int SendCommand(uint32_t code, uint32_t id = 0);
    // Both fill in the sender, and give the parent's answer. With `to_buddy`, the buddy gets a copy
    // as kMsgBuddyNotify.
    Param SendNotify(NMHDR* header, int to_buddy = 0);
    Param Notify(int32_t code, int index = 0, Param data = 0);

    // Lets `control` take over a native window that exists.
    static void SubclassWnd(const CWnd* native, CWnd* control);
};

// A native control with a skin: class Edit : public NativeCtrl<CEdit>.
template <class Native>
using NativeCtrl = Skinned<Native, CtrlSkinEngine>;

// A control that paints itself.
class DrawnCtrl : public Skinned<CWnd, CtrlSkinEngine> {
 public:
    // The window class is "ZNGUI_" and the name.
    DrawnCtrl(uint32_t type, const char16_t* name);
    virtual bool Create(uint32_t style, const RECT& rect, CWnd* parent, uint32_t id);
    void OnDraw(DrawEvent* event) override { DrawBkgnd(event); }

 protected:
    const char16_t* class_name() const { return class_name_.c_str(); }
    RECT client() const { return client_rect(m_hWnd); }

 private:
    std::u16string class_name_;
};

}  // namespace zn
