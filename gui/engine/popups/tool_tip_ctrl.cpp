#include "gui/engine/popups/tool_tip_ctrl.h"

#include <algorithm>

#include "gui/engine/engine.h"
#include "gui/res/res_mgr.h"
#include "platform/desktop/classes/window_dc.h"
#include "platform/desktop/tree/monitors.h"

namespace zn {
namespace {

constexpr char16_t kClass[] = u"ZNGUI_ToolTips";

// No message tells that the pointer has left for another program, so a timer looks.
enum Timer : uint32_t { kRestTimer = 1, kEndTimer, kLookTimer };
constexpr uint32_t kRestMs = 500, kShownMs = 5000, kLookMs = 100;

constexpr SIZE kPadding{8, 5};
constexpr int kWidest = 400, kBelowPointer = 22, kAbovePointer = 6;
constexpr uint32_t kFormat = DT_WORDBREAK | DT_NOPREFIX;

bool is_press(uint32_t message) {
    constexpr uint32_t kPresses[] = {WM_LBUTTONDOWN,   WM_RBUTTONDOWN, WM_MBUTTONDOWN,
                                     WM_LBUTTONDBLCLK, WM_MOUSEWHEEL,  WM_NCLBUTTONDOWN,
                                     WM_KEYDOWN,       WM_SYSKEYDOWN};
    return std::find(kPresses, std::end(kPresses), message) != std::end(kPresses);
}

RECT place_at_pointer(SIZE size) {
    const POINT pointer = cursor_position();
    const RECT room = monitor_of(CRect(pointer, {1, 1})).rcMonitor;
    const int left = std::max(room.left, std::min(pointer.x, room.right - size.cx));
    const bool fits_below = pointer.y + kBelowPointer + size.cy <= room.bottom;
    return CRect({left, pointer.y + (fits_below ? kBelowPointer : -kAbovePointer - size.cy)}, size);
}

}  // namespace

bool ToolTipCtrl::Create(CWnd* parent) {
    RegWndClass(kClass);
    return CreateEx(WS_EX_NOACTIVATE | WS_EX_TRANSPARENT | WS_EX_TOPMOST, kClass, nullptr, WS_POPUP,
                    {}, parent, 0);
}

int ToolTipCtrl::add(const CWnd* window, Tool tool) {
    if (!handle_of(window)) return 0;
    std::erase_if(tools_, [](const auto& entry) { return !is_window(entry.first); });
    tools_[window->m_hWnd] = std::move(tool);
    return 1;
}

int ToolTipCtrl::AddTool(const CWnd* window, const char16_t* text) {
    return add(window, {text ? text : u"", Tool::kText});
}

int ToolTipCtrl::AddSkinTool(const CWnd* window, const char16_t* text_id) {
    return text_id && *text_id && add(window, {text_id, Tool::kTextId});
}

int ToolTipCtrl::AddCallbackTool(const CWnd* window) { return add(window, {u"", Tool::kAsks}); }

HWND ToolTipCtrl::tool_at(POINT on_screen) const {
    HWND window = window_from_point(on_screen);
    while (window && !tools_.contains(window)) window = window_parent(window);
    return window;
}

std::u16string ToolTipCtrl::text_of(HWND tool) {
    const auto found = tools_.find(tool);
    if (found == tools_.end()) return {};
    if (found->second.kind == Tool::kText) return found->second.text;
    if (found->second.kind == Tool::kTextId) return LoadStringW(found->second.text.c_str());
    NMTTDISPINFOW request{{m_hWnd, 0, TTN_GETDISPINFOW}};
    send_message(tool, WM_NOTIFY, 0, as_param(&request));
    return request.text ? request.text : u"";
}

void ToolTipCtrl::RelayEvent(const MSG* message) {
    if (!m_hWnd) return;
    if (is_press(message->message)) return hide();
    if (message->message != WM_MOUSEMOVE && message->message != WM_NCMOUSEMOVE) return;
    follow(cursor_position());
    if (tool_ && !spent_ && !IsShowWnd()) StartTimer(kRestTimer, kRestMs);
}

// Another tool under the pointer, or another text of the same tool, starts a new tip.
void ToolTipCtrl::follow(POINT on_screen) {
    const HWND tool = tool_at(on_screen);
    std::u16string text = text_of(tool);
    if (tool == tool_ && text == text_) return;
    hide();
    tool_ = tool;
    text_ = std::move(text);
    spent_ = false;
    if (!tool_) return void(StopTimer(kLookTimer));
    StartTimer(kLookTimer, kLookMs);
    StartTimer(kRestTimer, kRestMs);
}

int ToolTipCtrl::OnTimer(TimerEvent* event) {
    if (event->id == kEndTimer) return hide(), 1;
    const HWND tool = tool_;
    follow(cursor_position());
    if (event->id == kRestTimer && tool_ == tool) show();
    return 1;
}

void ToolTipCtrl::show() {
    StopTimer(kRestTimer);
    if (text_.empty() || is_key_down(VK_LBUTTON)) return;
    const ResFrame* const frame =
        main_frame() ? res_mgr().GetFrame(StrId(main_frame()->GetWndId())) : nullptr;
    if (const HFONT font = frame ? LoadFont(frame->GetToolTipFont()) : nullptr) SetWndFont(font);

    CClientDC dc(this);
    dc.SelectObject(GetFontFromId());
    RECT needed{0, 0, kWidest, 0};
    dc.DrawText(text_.c_str(), -1, &needed, kFormat | DT_CALCRECT);
    SetWndText(text_);
    MoveWindow(place_at_pointer({needed.right + 2 * kPadding.cx, needed.bottom + 2 * kPadding.cy}));
    ShowWindow(SW_SHOWNA);
    StartTimer(kEndTimer, kShownMs);
}

void ToolTipCtrl::hide() {
    spent_ = true;
    StopTimer(kRestTimer);
    StopTimer(kEndTimer);
    ShowWnd(0);
}

void ToolTipCtrl::OnDraw(DrawEvent* event) {
    const Drawing* const drawing = main_frame() ? main_frame()->GetDrawing(kDrawToolTip) : nullptr;
    CDC& dc = *event->dc;
    if (drawing) {
        drawing->Draw(IDDRI_BKGND, dc, *event->rect);
        drawing->Draw(IDDRI_TTP_BORDER, dc, *event->rect);
    }
    dc.SelectObject(GetFontFromId());
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetColorFromId(IDDRI_TTP_TCOLOR, drawing));
    DrawText(dc, text_, inflated(*event->rect, -kPadding.cx, -kPadding.cy), kFormat);
}

}  // namespace zn
