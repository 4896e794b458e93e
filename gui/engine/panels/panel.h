// The skinned dialog from which all panels derive: a popup, modal or not, or a child of a frame or
// of another panel. It is built from the panel element of its id.
#pragma once

#include <map>

#include "gui/engine/core/skinned.h"
#include "gui/engine/panels/group_box.h"
#include "gui/engine/panels/panel_skin_engine.h"
#include "platform/desktop/classes/dialog.h"

namespace zn {

class Panel : public Skinned<CDialog, PanelSkinEngine> {
 public:
    explicit Panel(int popup = 0, ControlId id = 0) : id_(id.number()), popup_(popup) {}

    // Makes the window, hidden. A popup without a parent belongs to the main window.
    virtual int Create(CWnd* parent, ControlId id);
    // Answers what EndDialog was given: IDOK from OnOK, IDCANCEL from OnCancel. Also IDCANCEL when
    // the window or the program ended first, and -1 when no window could be made.
    int DoModal() override { return DoModalOver(nullptr); }
    int DoModalOver(CWnd* owner);
    virtual void DoModeless() { ShowWindow(SW_SHOW); }

    uint32_t GetWndId() const override { return id_; }
    void SetWndId(uint32_t id) override;
    void SetPopup(int popup) { popup_ = popup; }  // for windows that are made later
    // The user can resize a popup with a caption bar until this turns it off.
    void SetResizing(int on);
    // The notify window gets kMsgPanelClose when the close button is clicked. Without such a
    // window, that button cancels the dialog.
    void SetNotifyWnd(HWND window) { notify_ = window; }
    HWND GetNotifyWnd() const { return notify_; }
    // For a child panel that no engine owns: it deletes itself when its window has ended.
    void SetAutoDelete(int on) { auto_delete_ = on; }

    // The order in which Tab visits controls, and inner panels with an order of their own. Past the
    // end of a child panel's order, Tab goes on in the panel around it, if that has more stops.
    // Both functions add a stop and return its index. InsertTabOrder puts it before the stop at
    // `index`, or at the end when `index` is -1. For a wrong `index`, it returns -1.
    int AddTabOrder(ControlId id) { return InsertTabOrder(-1, id); }
    int InsertTabOrder(int index, ControlId id);
    void RemAllTabOrder() { tab_order_.clear(); }
    // Gives the focus to the first stop that can take it now, or to the last. False when there is
    // none.
    bool FocusEnd(bool last);
    // Gives the focus to the stop that had it last, otherwise to the first, as when the panel
    // opens. A panel whose controls were disabled calls this after it has enabled them.
    void TakeFirstFocus();
    bool FocusPast(HWND inside, bool backwards) override;

    // Takes ownership of the font, which may be null. 0 without a drawing, or when the id is in
    // use.
    int AddGroupBox(ControlId id, const char16_t* caption, const RcRule& rule, Drawing* drawing,
                    HFONT font, GroupBoxAlign align = GroupBoxAlign::kLeft);
    int SetGroupBoxText(ControlId id, const char16_t* caption);

    // Called when the language has changed, to renew the texts that the panel has set itself.
    virtual void onChangeLang() {}

    using PanelSkinEngine::LoadSkin;
    void LoadSkin() override;
    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    void OnSize(SizeEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    int OnCommand(CmdEvent* event) override;
    int OnMousePress(MouseEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;  // a child panel keeps Enter and Escape to itself
    int OnTimer(TimerEvent* event) override;
    void OnCapClose() override;
    bool OnInitDialog() override;  // centres a popup
    void PostNcDestroy() override;

    // ---- Only for programs outside the suite
    int IsPopup() const { return popup_; }
    int IsResizing() const { return IsStyle(WS_THICKFRAME); }
    int RemTabOrder(int index);
    int SetGroupBoxRect(ControlId id, const RcRule& rule);
    int RemGroupBox(ControlId id);
    // Hands the commands of the panel's controls on to its parent.
    void SetCmdTranslate(int on) { forwards_commands_ = on; }

 private:
    DLGTEMPLATE dialog_template() const;
    void add_tab_orders(const ResPanel& element);
    bool focus_stop_from(int index, int step);
    GroupBox* find_group_box(ControlId id);

    uint32_t id_;
    bool popup_, auto_delete_ = false, forwards_commands_ = false;
    HWND notify_ = nullptr;
    std::vector<uint32_t> tab_order_;
    uint32_t last_stop_ = 0;
    std::map<uint32_t, GroupBox> group_boxes_;
};

// For panels of the skin that only hold others.
class EmptyPanel : public Panel {};

}  // namespace zn
