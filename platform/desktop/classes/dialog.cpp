#include "platform/desktop/classes/dialog.h"

#include <algorithm>
#include <utility>

#include "platform/desktop/classes/application.h"
#include "platform/desktop/input/routing.h"
#include "platform/drawing/colours.h"

namespace platform {
namespace {

constexpr char16_t kDialogClass[] = u"#32770";

// Collects the windows to which Tab leads, in the order of their creation.
void collect_tab_stops(HWND window, std::vector<HWND>& stops) {
    for (const HWND child : child_windows(window)) {
        const uint32_t style = window_style(child);
        if ((style & (WS_VISIBLE | WS_DISABLED)) != WS_VISIBLE) continue;
        if (window_ex_style(child) & WS_EX_CONTROLPARENT) {
            collect_tab_stops(child, stops);
        } else if (style & WS_TABSTOP) {
            stops.push_back(child);
        }
    }
}

void focus_next(HWND dialog, bool backwards) {
    std::vector<HWND> stops;
    collect_tab_stops(dialog, stops);
    if (stops.empty()) return;
    if (backwards) std::reverse(stops.begin(), stops.end());
    const auto has_focus = [](HWND stop) { return holds_window(stop, focus_window()); };
    auto next = std::find_if(stops.begin(), stops.end(), has_focus);
    if (next != stops.end()) ++next;
    set_focus(next == stops.end() ? stops.front() : *next);
}

}  // namespace

bool CDialog::CreateIndirect(const DLGTEMPLATE& how, CWnd* parent) {
    register_window_class(kDialogClass, CS_DBLCLKS, GetSysColorBrush(COLOR_BTNFACE));
    if (!parent && main_window() != this) parent = main_window();
    ended_ = false;
    if (!CreateEx(how.dwExtendedStyle, kDialogClass, nullptr, how.style & ~WS_VISIBLE, {}, parent,
                  0))
        return false;
    const HWND window = m_hWnd;
    const bool visible = how.style & WS_VISIBLE, is_child = how.style & WS_CHILD;
    const bool first_focus = SendMessage(WM_INITDIALOG);
    if (first_focus && !is_child && !holds_window(window, focus_window()))
        focus_next(window, false);
    if (visible) show_window(window, SW_SHOW);
    return is_window(window);
}

void CDialog::InitModalIndirect(const DLGTEMPLATE& how, CWnd* parent) {
    template_ = how;
    modal_parent_ = handle_of(parent);
}

int CDialog::DoModal() {
    if (m_hWnd) return -1;
    const HWND owner = modal_parent_ ? top_level_of(modal_parent_)
                                     : desktop::window_in_charge(handle_of(main_window()));
    const std::shared_ptr<const bool> alive = life();
    const bool disables = owner && !enable_window(owner, false);
    disabled_owner_ = disables ? owner : nullptr;
    result_ = IDCANCEL;

    const bool made = CreateIndirect(template_, FromHandle(owner));
    const auto over = [&] { return !*alive || !m_hWnd || ended_; };
    if (!over()) ShowWindow(SW_SHOW);
    run_loop_until(over);

    // The owner is enabled before the window goes. Otherwise another program's window would become
    // the active one.
    if (disables && (!*alive || disabled_owner_)) enable_window(owner, true);
    if (!*alive) return IDCANCEL;
    disabled_owner_ = nullptr;
    const int result = made ? result_ : -1;
    if (m_hWnd) DestroyWindow();
    return result;
}

void CDialog::EndDialog(int result) {
    result_ = result;
    ended_ = true;
    if (disabled_owner_) enable_window(std::exchange(disabled_owner_, nullptr), true);
    ShowWindow(SW_HIDE);
}

bool CDialog::act_on_key(const MSG& press) {
    const Param key = press.wParam;
    if (key != VK_RETURN && key != VK_ESCAPE && key != VK_TAB) return false;
    if (send_message(press.hwnd, WM_GETDLGCODE, key, 0) & DLGC_WANTALLKEYS) return false;
    if (key == VK_TAB) return focus_next(m_hWnd, is_key_down(VK_SHIFT)), true;
    SendMessage(WM_COMMAND, key == VK_RETURN ? IDOK : IDCANCEL);
    return true;
}

bool CDialog::PreTranslateMessage(MSG* message) {
    const bool key = message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST;
    if (!key || !holds_window(m_hWnd, message->hwnd)) return false;
    if (message->message == WM_KEYDOWN && act_on_key(*message)) return true;
    translate_message(*message);
    dispatch_message(*message);
    return true;
}

Param CDialog::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    if (message == WM_INITDIALOG) return OnInitDialog();
    if (message == WM_CLOSE) return PostMessage(WM_COMMAND, IDCANCEL), 0;
    return CWnd::DefWindowProc(message, wParam, lParam);
}

const MessageMap* CDialog::GetMessageMap() const {
    static const MessageMap map{
        CWnd::GetMessageMap(),
        {on_command(IDOK, &CDialog::OnOK), on_command(IDCANCEL, &CDialog::OnCancel)}};
    return &map;
}

}  // namespace platform
