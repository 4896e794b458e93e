// What frames and panels share because they may stand on the desktop by themselves: a caption bar,
// a border by which they are sized, and show states.
#pragma once

#include "gui/engine/core/skin_engine.h"
#include "gui/engine/frames/cap_bar.h"

namespace zn {

class RgnCapture;

enum ShowState : uint32_t {
    kShowShown = 0x01,
    kShowHidden = 0x02,
    kShowNormal = 0x11,
    kShowMinimized = 0x22,
    kShowMaximized = 0x41,   // the monitor's work area, without the border
    kShowFullScreen = 0x81,  // the whole monitor, above all else, without border and caption bar
};

class PopupSkinEngine : public SkinEngine {
 public:
    ~PopupSkinEngine() override;

    void SetCapBarInfo(std::unique_ptr<CapBarInfo> bar);  // null changes nothing
    const CapBarInfo* GetCapBarInfo() const { return bar_.get(); }
    RECT GetCapBarRect() const;            // from the window's corner
    void SetTitle(const char16_t* title);  // also before the window exists
    void SetSubTitle(const char16_t* subtitle);

    // A ShowState. kShowNormal goes one step back: from minimised to whatever it was before, and
    // from full screen to maximised if it came from there.
    void ShowWnd(uint32_t state);
    uint32_t GetShowWndState() const { return state_; }

    virtual void OnCapMin() { ShowWnd(kShowMinimized); }
    virtual void OnCapMax() { ShowWnd(state_ == kShowMaximized ? kShowNormal : kShowMaximized); }
    virtual void OnCapClose();  // calls AppExit
    // Called when Tab goes past the last stop of a panel in this window, or past its first stop
    // with `backwards`. Moves the focus on; false when there is nowhere else to go.
    virtual bool FocusPast(HWND /*panel*/, bool /*backwards*/) { return false; }

    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    void OnSize(SizeEvent* event) override;
    void OnNcDraw(NcDrawEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnNcMousePress(NcMouseEvent* event) override;
    int OnNcMouseMove(NcMouseEvent* event) override;
    int OnNcMouseDblClk(NcMouseEvent* event) override;
    uint32_t OnNcHitTest(NcHitTestEvent* event) override;
    int OnSysKeyPress(KeyEvent* event) override;
    int OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result) override;

 protected:
    explicit PopupSkinEngine(uint32_t type);

    virtual void OnDrawTitle(CDC* dc, const RECT& rect);
    virtual void OnDrawSubTitle(CDC* dc, const RECT& rect);
    virtual void OnDrawCap(CDC* dc, const RECT& rect, const char16_t* title);
    // `item` is the drawing id of the button, without the bits for `pressed` and `hover`.
    virtual void OnDrawCapBtn(CDC* dc, const RECT& rect, uint32_t item, bool pressed, bool hover);

    // Loads font, border, background and caption bar of a frame or panel element.
    template <class Element>
    void load_look(const Element& element);
    // Gives the window the width and height of the rule, without moving it. A window that is
    // maximised or in full screen gets them when it is normal again.
    void take_size(const RcRule& rule);
    bool fills_monitor() const { return placement_ != kShowNormal; }

 private:
    void draw_background(CDC* dc, const RECT& rect, uint32_t item);
    void lay_out_bar();
    void place(ShowState placement);
    void apply_edges();

    std::unique_ptr<CapBarInfo> bar_;
    std::unique_ptr<RgnCapture> buttons_;
    std::u16string pending_title_;

    uint32_t state_ = kShowShown;
    // Normal, maximised or full screen. Hiding and minimising leave it as it is.
    ShowState placement_ = kShowNormal, before_full_screen_ = kShowNormal;
    RECT normal_rect_{}, normal_border_{};
};

}  // namespace zn
