// A window that asks something: modeless, or modal with a loop of its own. Its template only holds
// styles; the dialog's class makes the controls itself.
#pragma once

#include "platform/desktop/classes/wnd.h"

namespace platform {

struct DLGTEMPLATE {
    uint32_t style = WS_POPUP;
    uint32_t dwExtendedStyle = 0;
};

class CDialog : public CWnd {
 public:
    // Without a parent, CreateIndirect gives the dialog to the application's main window.
    bool CreateIndirect(const DLGTEMPLATE& how, CWnd* parent);
    void InitModalIndirect(const DLGTEMPLATE& how, CWnd* parent = nullptr);

    // Makes and shows the window, keeps its owner disabled until EndDialog, and destroys it.
    // Without a parent the owner is the main window, or the modal box that is open over that.
    // Returns what EndDialog was given; IDCANCEL when the window or the program ended first, -1
    // when it made no window.
    virtual int DoModal();
    // Hides the window, and ends DoModal if that runs.
    void EndDialog(int result);

    // After WM_CREATE, before the window is shown. True lets the dialog give the focus to its first
    // control.
    virtual bool OnInitDialog() { return true; }
    // The commands IDOK and IDCANCEL: Enter, and Escape or closing.
    virtual void OnOK() { EndDialog(IDOK); }
    virtual void OnCancel() { EndDialog(IDCANCEL); }

    // Handles all keys for the windows in the dialog: acts on Enter, Escape and Tab unless the
    // control wants them (WM_GETDLGCODE), and dispatches the others.
    bool PreTranslateMessage(MSG* message) override;
    Param DefWindowProc(uint32_t message, Param wParam, Param lParam) override;
    const MessageMap* GetMessageMap() const override;

 private:
    bool act_on_key(const MSG& press);

    DLGTEMPLATE template_;
    HWND modal_parent_ = nullptr;
    HWND disabled_owner_ = nullptr;
    bool ended_ = false;
    int result_ = -1;
};

}  // namespace platform
