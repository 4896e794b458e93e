// What the desktop asks of the window system, and what it hears from it. The real host is in the
// module znpictures; without a screen, one that shows nothing stands in for it.
//
// Any thread may call a host, and only monitors() and clipboard() wait for it. A host never waits
// for the program: what it has to tell, it posts as input to a top-level window.
#pragma once

#include "platform/desktop/exchange/clipboard.h"
#include "platform/desktop/numbers.h"
#include "platform/desktop/tree/monitors.h"
#include "platform/drawing/icons.h"
#include "platform/geometry.h"
#include "platform/windows/clock.h"

namespace platform::desktop {

struct HostWindow {
    HWND window, owner;
    RECT rect;
    std::u16string title;
    std::shared_ptr<const Picture> picture;
    bool passive;  // a menu, list or tip: without focus, and left alone by the window system
    bool topmost, minimised;
};

class Host {
 public:
    virtual bool has_screen() const = 0;

    // Shows a window, or changes one that is shown.
    virtual void show(const HostWindow& window) = 0;
    virtual void hide(HWND window) = 0;
    virtual void present(HWND window, const RECT& changed) = 0;
    virtual void activate(HWND window, bool from_background) = 0;

    // With neither a picture nor a system cursor, no cursor is shown.
    virtual void set_cursor(const IconInfo& cursor) = 0;
    virtual void move_pointer(POINT to) = 0;
    virtual void block_input(bool block) = 0;
    virtual void grab_keyboard(bool grab) = 0;
    // While it is shown, the window also gets the clicks on other programs, and the keys.
    virtual void grab_input(HWND /*window*/) {}
    // The program's answer to kHostEndSession.
    virtual void answer_session_end(bool agreed) = 0;

    // Tells where on the screen text is being typed: an input method shows its choices there. An
    // empty `caret` means that the keys are no text, but a password, a number or commands. Then a
    // method may only add accents to letters, not turn several keys into other text.
    virtual void follow_caret(HWND /*window*/, const RECT& /*caret*/) {}

    // Keeps the desktop from darkening or locking the screen for some seconds.
    virtual void keep_lit() {}

    virtual std::vector<MONITORINFOEXW> monitors() = 0;
    virtual void set_clipboard(const Offer& offer) = 0;
    virtual Offer clipboard() = 0;

 protected:
    ~Host() = default;
};

// The first call loads the module.
Host& host();

// Whether windows would be seen by anybody: a user at a screen, or a test that operates them.
// Loads the module only if DISPLAY or QT_QPA_PLATFORM names a screen.
bool is_watched();

// The module's function that makes the host. It returns null where Qt has no screen.
using WindowHost = Host*();

constexpr char kTextFormat[] = "text/plain";                   // UTF-8
constexpr char kOwnFormats[] = "application/x-zorvane;name=";  // how the suite's formats begin

// What a host posts in addition to keys and mouse: things that the user did through the window
// system.
enum HostEvent : uint32_t {
    kHostActivated = 0x03E0,
    kHostLeft,    // the keys have gone to another program
    kHostPlaced,  // wParam is the position and lParam the size, as make_param packs them
    kHostMinimised,
    kHostRestored,
    kHostClose,
    kHostEndSession,
    // The user composes text from several keys. lParam is a std::u16string* with what is there so
    // far. The router (routing.cpp) sends it to the window with the focus as WM_IME_COMPOSITION,
    // and then deletes it.
    kHostComposed,
};
constexpr uint32_t WM_IME_COMPOSITION = 0x010F;

// Input in the form in which it is posted. `message` is WM_MOUSEMOVE, a press or release such as
// WM_LBUTTONDOWN, or WM_MOUSEWHEEL. Only the wheel has a `turn`: WHEEL_DELTA for each notch. The
// router (routing.cpp) finds out whether the input becomes a double click or one of the WM_NC
// messages.
inline MSG mouse_input(HWND window, uint32_t message, POINT at, uint32_t keys, int turn = 0) {
    return {window, message, turn, 0, nullptr, message_clock(), at, keys};
}

inline MSG key_input(HWND window, uint32_t key, bool down, uint32_t keys, char32_t character = 0) {
    constexpr Param kOnce = 1, kWithAlt = 1 << 29, kReleased = Param{3} << 30;
    const bool system = key == VK_MENU || (keys & (MK_ALT | MK_CONTROL)) == MK_ALT;
    const uint32_t message = (system ? WM_SYSKEYDOWN : WM_KEYDOWN) + !down;
    const Param flags = kOnce | (keys & MK_ALT ? kWithAlt : 0) | (down ? 0 : kReleased);
    const bool types = down && !(keys & (MK_ALT | MK_CONTROL));
    return {window, message, key, flags, nullptr, message_clock(), {}, keys, types ? character : 0};
}

// The key that a character is on.
constexpr uint32_t key_of_character(char32_t c) {
    if (c >= 'a' && c <= 'z') return c - 'a' + 'A';
    if ((c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == ' ') return c;
    if (c == '+') return VK_OEM_PLUS;
    if (c == ',') return VK_OEM_COMMA;
    if (c == '-') return VK_OEM_MINUS;
    return c == '.' ? VK_OEM_PERIOD : VK_PACKET;
}

// What a key types on every keyboard; 0 for the others.
constexpr char32_t character_of_key(uint32_t key) {
    const bool types =
        key == VK_BACK || key == VK_TAB || key == VK_RETURN || key == VK_ESCAPE || key == VK_SPACE;
    return types ? key : 0;
}

}  // namespace platform::desktop
