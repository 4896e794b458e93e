// The tips of the controls of one window. A tip shows near the pointer once the pointer has rested,
// and goes at a press, a key, after a while, or when the pointer leaves. It never takes the focus.
#pragma once

#include <map>

#include "gui/engine/core/ctrl_skin_engine.h"

namespace zn {

// The WM_NOTIFY code by which the tips ask a window for its text, again and again while the pointer
// is over it. Only windows of AddCallbackTool are asked. The text must outlive the handler, because
// it is copied after the handler has returned. No text means no tip.
constexpr int32_t TTN_GETDISPINFOW = -530;
struct NMTTDISPINFOW {
    NMHDR hdr{};
    const char16_t* text = nullptr;
};

class ToolTipCtrl : public Skinned<CWnd, CtrlSkinEngine> {
 public:
    ToolTipCtrl() : Skinned(kCtrlToolTip) {}
    bool Create(CWnd* parent);

    // Each replaces what the window had. They answer 0 for no window and for an empty `text_id`,
    // and then change nothing.
    int AddTool(const CWnd* window, const char16_t* text);
    int AddSkinTool(const CWnd* window, const char16_t* text_id);  // follows the language
    int AddCallbackTool(const CWnd* window);                       // asks the window each time
    // Must be given the input messages of the tools' windows.
    void RelayEvent(const MSG* message);

    void OnDraw(DrawEvent* event) override;
    int OnTimer(TimerEvent* event) override;

 private:
    struct Tool {
        std::u16string text;
        enum { kText, kTextId, kAsks } kind;
    };

    int add(const CWnd* window, Tool tool);
    HWND tool_at(POINT on_screen) const;
    std::u16string text_of(HWND tool);
    void follow(POINT on_screen);
    void show();
    void hide();

    std::map<HWND, Tool> tools_;
    HWND tool_ = nullptr;  // under the pointer
    std::u16string text_;  // the tip of tool_
    bool spent_ = false;   // no tip shows until tool_ or text_ changes
};

}  // namespace zn
