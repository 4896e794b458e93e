#include "app/common/keyboard/keyboard.h"

#include <utility>

#include "app/common/keyboard/key_layout.h"
#include "gui/engine/engine.h"
#include "platform/desktop/classes/application.h"
#include "platform/desktop/input/input.h"
#include "platform/desktop/tree/monitors.h"

namespace zn {
namespace {

constexpr char16_t kClass[] = u"OSKMainClass";
constexpr int kAboveBottom = 72;  // leaves room for a bar of buttons at the bottom
constexpr int kRadius = 6, kSymbolSize = 20, kFontSize = 15;

const ScreenKey* key_at(POINT point) {
    for (const ScreenKey& key : screen_keys()) {
        if (PtInRect(&key.rect, point)) return &key;
    }
    return nullptr;
}

// Made with new: it deletes itself with its window.
class Keyboard : public Skinned<CWnd, CtrlSkinEngine> {
 public:
    Keyboard() : Skinned(kWndCtrl) {}
    void PostNcDestroy() override { delete this; }

    void OnDraw(DrawEvent* event) override {
        const HDC dc = event->dc->m_hDC;
        fill_rect(dc, *event->rect, look::kLine);
        fill_rect(dc, inflated(*event->rect, -1), look::kPanel);
        fill_round_rect(dc, screen_keyboard_grip(), 2, look::kFaint);
        SelectObject(dc, GetFontFromId());
        SetBkMode(dc, TRANSPARENT);
        for (const ScreenKey& key : screen_keys()) draw_key(dc, key);
    }

    int OnMousePress(MouseEvent* event) override {
        if (!(event->keys & MK_LBUTTON) || !(pressed_ = key_at(event->point))) return 0;
        StartCapture();
        Redraw();
        return 1;
    }
    int OnMouseDblClk(MouseEvent* event) override { return OnMousePress(event); }

    int OnMouseRelease(MouseEvent* event) override {
        const ScreenKey* const key = pressed_;
        if (!key || !(event->keys & MK_LBUTTON)) return 0;
        StopCapture();
        if (key == key_at(event->point)) strike(*key);
        return 1;
    }

    void OnCaptureChanged(CaptureChangedEvent*) override {
        pressed_ = nullptr;
        Redraw(1, 0);
    }

    // Makes the strip above the keys a caption, so that the keyboard can be dragged by it.
    int OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result) override {
        if (message == WM_NCHITTEST &&
            screen_to_client(m_hWnd, point_of(lParam)).y < screen_keys().front().rect.top) {
            return *result = HTCAPTION, 1;
        }
        return CtrlSkinEngine::OnPreWndMsg(message, wParam, lParam, result);
    }

 private:
    static RECT inflated(RECT rect, int by) {
        InflateRect(&rect, by, by);
        return rect;
    }

    char16_t character_of(const ScreenKey& key) const {
        const bool is_letter = key.plain >= u'a' && key.plain <= u'z';
        return shift_ != (caps_lock_ && is_letter) ? key.shifted : key.plain;
    }

    void draw_key(HDC dc, const ScreenKey& key) const {
        const bool lit = &key == pressed_ || (key.kind == ScreenKey::kShift && shift_) ||
                         (key.kind == ScreenKey::kCapsLock && caps_lock_);
        fill_round_rect(dc, key.rect, kRadius, lit ? look::kAccentDim : look::kRaised);
        if (key.symbol) {
            return draw_symbol(dc, key.rect, key.symbol, kSymbolSize,
                               lit ? look::kAccent : look::kMuted);
        }
        SetTextColor(dc, lit ? look::kAccent : look::kText);
        DrawText(dc, std::u16string(1, character_of(key)), key.rect,
                 DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    }

    // Shift holds for one key.
    void strike(const ScreenKey& key) {
        if (key.kind == ScreenKey::kClose) return CloseVKeyboard();
        if (key.kind == ScreenKey::kCharacter)
            make_text_input(std::u16string(1, character_of(key)));
        if (key.kind == ScreenKey::kControl) {
            if (shift_) make_key_input(VK_SHIFT, true);
            make_key_input(key.plain, true);
            make_key_input(key.plain, false);
            if (shift_) make_key_input(VK_SHIFT, false);
        }
        if (key.kind == ScreenKey::kCapsLock) caps_lock_ = !caps_lock_;
        shift_ = key.kind == ScreenKey::kShift && !shift_;
    }

    const ScreenKey* pressed_ = nullptr;
    bool shift_ = false, caps_lock_ = false;
};

HWND shown = nullptr;

RECT first_place(HWND frame) {
    const RECT room = frame ? window_rect(frame) : monitor_of(RECT{}).rcWork;
    const SIZE size = screen_keyboard_size();
    return CRect({(room.left + room.right - size.cx) / 2,
                  std::max(room.top, room.bottom - kAboveBottom - size.cy)},
                 size);
}

}  // namespace

int ShowVKeyboard() {
    if (is_window(shown)) return 1;
    RegWndClass(kClass);
    auto* const keyboard = new Keyboard;
    const auto alive = keyboard->life();
    if (!keyboard->CreateEx(WS_EX_NOACTIVATE | WS_EX_TOPMOST, kClass, nullptr, WS_POPUP,
                            first_place(CWnd::handle_of(main_window())), main_window(), 0)) {
        if (*alive) delete keyboard;
        return 0;
    }
    shown = keyboard->m_hWnd;
    keyboard->SetWndFont(create_font(u"Inter", kFontSize));
    keyboard->ShowWindow(SW_SHOW);
    return 1;
}

void CloseVKeyboard() { destroy_window(std::exchange(shown, nullptr)); }

}  // namespace zn
