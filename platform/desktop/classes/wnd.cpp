#include "platform/desktop/classes/wnd.h"

#include <map>
#include <mutex>
#include <utility>

#include "platform/desktop/classes/application.h"

namespace platform {
namespace {

constexpr char16_t kPlainClass[] = u"ZN window";

// An object for a window that has none. It only carries the handle.
CWnd* stand_in_for(HWND window) {
    static std::mutex lock;  // guards the objects
    static auto& objects = *new std::map<HWND, CWnd>;
    static size_t tidy_at = 64;
    std::lock_guard hold(lock);
    if (objects.size() >= tidy_at) {
        std::erase_if(objects, [](const auto& entry) { return !is_window(entry.first); });
        tidy_at = 2 * objects.size() + 64;
    }
    CWnd& object = objects[window];
    object.m_hWnd = window;
    return &object;
}

void forget_as_main_window(const CWnd* window) {
    if (CWinApp* const app = application()) app->forget_window(window);
}

}  // namespace

// Stands between a window and its object, and lives as long as the window: any message may delete
// the object.
struct CWnd::Binding {
    CWnd* const object;
    const std::shared_ptr<const bool> alive;
    platform::WindowProc inherited = kDesktopDefault;
    bool attached = false;

    static Param handle(void* self, HWND window, uint32_t message, Param wParam, Param lParam) {
        Binding& binding = *static_cast<Binding*>(self);
        if (!binding.attached) binding.attach(window);
        if (!*binding.alive) return binding.inherited(window, message, wParam, lParam);
        const Param answer = binding.object->WindowProc(message, wParam, lParam);
        if (message == WM_NCDESTROY && *binding.alive) {
            binding.object->m_hWnd = nullptr;
            forget_as_main_window(binding.object);
        }
        return answer;
    }

    void attach(HWND window) {
        attached = true;
        object->m_hWnd = window;
        object->inherited_ = inherited;
        set_window_data(window, as_param(object));
    }

    // Null for an object that has a window.
    static std::shared_ptr<Binding> make(CWnd* object) {
        return object->m_hWnd ? nullptr : std::make_shared<Binding>(object, object->alive_);
    }

    static void keep_with(HWND window, std::shared_ptr<Binding> binding) {
        add_last_hook(window, [binding] {
            if (*binding->alive && !binding->object->m_hWnd) binding->object->PostNcDestroy();
        });
    }
};

CWnd::CWnd() : alive_(std::make_shared<bool>(true)), inherited_(kDesktopDefault) {}

CWnd::~CWnd() {
    *alive_ = false;
    forget_as_main_window(this);
    if (FromHandlePermanent(m_hWnd) != this) return;
    set_window_data(m_hWnd, 0);
    destroy_window(m_hWnd);
}

CWnd* CWnd::FromHandlePermanent(HWND window) {
    return reinterpret_cast<CWnd*>(window_data(window));
}

CWnd* CWnd::FromHandle(HWND window) {
    if (CWnd* const own = FromHandlePermanent(window)) return own;
    return is_window(window) ? stand_in_for(window) : nullptr;
}

bool CWnd::Create(const char16_t* class_name, const char16_t* title, uint32_t style,
                  const RECT& rect, CWnd* parent, uint32_t id) {
    return CreateEx(0, class_name, title, style | WS_CHILD, rect, parent, id);
}

bool CWnd::CreateEx(uint32_t ex_style, const char16_t* class_name, const char16_t* title,
                    uint32_t style, const RECT& rect, CWnd* parent, uint32_t id) {
    const std::shared_ptr<Binding> binding = Binding::make(this);
    CREATESTRUCT how{class_name ? class_name : u"",
                     title ? title : u"",
                     style,
                     ex_style,
                     rect,
                     handle_of(parent),
                     id,
                     this};
    if (!binding || !PreCreateWindow(how)) return false;
    if (how.class_name.empty()) {
        how.class_name = kPlainClass;
        register_window_class(kPlainClass, CS_DBLCLKS);
    }
    const platform::WindowProc procedure{Binding::handle, binding.get()};
    const HWND window = open_window(how, &procedure);
    if (window) {
        Binding::keep_with(window, binding);
    } else if (binding->attached && *binding->alive) {
        PostNcDestroy();
    }
    return window != nullptr;
}

bool CWnd::SubclassWindow(HWND window) {
    const std::shared_ptr<Binding> binding = Binding::make(this);
    if (!binding) return false;
    binding->inherited = subclass_window(window, {Binding::handle, binding.get()});
    if (!binding->inherited.function) return false;
    binding->attach(window);
    Binding::keep_with(window, binding);
    return true;
}

bool CWnd::DestroyWindow() { return destroy_window(m_hWnd); }

bool CWnd::PreCreateWindow(CREATESTRUCT&) { return true; }

bool CWnd::PreTranslateMessage(MSG*) { return false; }

Param CWnd::WindowProc(uint32_t message, Param wParam, Param lParam) {
    if (message == WM_COMMAND) {
        // A command that no control has sent counts as a menu's, whatever its code is.
        MapCall call{MapCall::kCommand, lParam ? high_word(wParam) : 0, low_word(wParam), wParam,
                     lParam};
        if (CallHandler(call)) return 1;
    } else if (message == WM_NOTIFY && lParam) {
        const NMHDR& header = record_of<NMHDR>(lParam);
        MapCall call{MapCall::kNotify, header.code, header.idFrom, wParam, lParam};
        if (CallHandler(call)) return call.result;
    } else if (message == WM_DESCRIBE) {
        std::u16string words = Describe();
        if (!words.empty()) return record_of<std::u16string>(lParam) = std::move(words), 1;
    }
    MapCall call{MapCall::kMessage, static_cast<int32_t>(message), 0, wParam, lParam};
    return CallHandler(call) ? call.result : DefWindowProc(message, wParam, lParam);
}

Param CWnd::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    return inherited_(m_hWnd, message, wParam, lParam);
}

Param CWnd::SendMessage(uint32_t message, Param wParam, Param lParam) const {
    return send_message(m_hWnd, message, wParam, lParam);
}

bool CWnd::PostMessage(uint32_t message, Param wParam, Param lParam) const {
    return post_message(m_hWnd, message, wParam, lParam);
}

uint32_t CWnd::SetTimer(uint32_t id, uint32_t period_ms) {
    return start_timer(m_hWnd, id, period_ms) ? id : 0;
}

CWnd* CWnd::GetParent() const { return FromHandle(parent_or_owner(m_hWnd)); }

CWnd* CWnd::GetDlgItem(uint32_t id) const {
    return m_hWnd ? FromHandle(child_by_id(m_hWnd, id)) : nullptr;
}

bool CWnd::IsChild(const CWnd* other) const {
    return holds_window(m_hWnd, window_parent(handle_of(other)));
}

HFONT CWnd::GetFont() const { return reinterpret_cast<HFONT>(SendMessage(WM_GETFONT)); }

void CWnd::SetFont(HFONT font, bool redraw) { SendMessage(WM_SETFONT, as_param(font), redraw); }

bool CWnd::ModifyStyle(uint32_t remove, uint32_t add, uint32_t flags) {
    return modify_style(GetStyle(), set_window_style, remove, add, flags);
}

bool CWnd::ModifyStyleEx(uint32_t remove, uint32_t add, uint32_t flags) {
    return modify_style(GetExStyle(), set_window_ex_style, remove, add, flags);
}

bool CWnd::modify_style(uint32_t before, void (*set)(HWND, uint32_t), uint32_t remove, uint32_t add,
                        uint32_t flags) {
    const HWND window = m_hWnd;
    const uint32_t after = (before & ~remove) | add;
    if (!window || after == before) return false;
    set(window, after);
    if (flags) {
        set_window_pos(window, nullptr, 0, 0, 0, 0,
                       SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | flags);
    }
    return true;
}

bool CWnd::IsTopParentActive() const {
    const auto origin_of = [](HWND window) {
        while (const HWND above = parent_or_owner(window)) window = above;
        return window;
    };
    return m_hWnd && origin_of(active_window()) == origin_of(m_hWnd);
}

}  // namespace platform
