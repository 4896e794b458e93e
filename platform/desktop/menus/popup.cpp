// A menu on the screen: one window for it and one for each open sub-menu, and the loop that follows
// mouse and keys through them.
#include <algorithm>

#include "platform/desktop/classes/window_dc.h"
#include "platform/desktop/host/host.h"
#include "platform/desktop/input/routing.h"
#include "platform/desktop/menus/items.h"
#include "platform/desktop/tree/monitors.h"

namespace platform {
namespace {

constexpr char16_t kMenuClass[] = u"#32768";
constexpr int kRow = 28, kSeparator = 9, kPadding = 4;
constexpr int kGutter = 32;  // for the mark at the left, and the arrow at the right
constexpr int kSymbol = 18, kNarrowest = 128;
constexpr int kNone = -1;

class MenuWindow : public CWnd {
 public:
    explicit MenuWindow(const Menu& menu) : items_(menu.items) {}

    // Opens the menu beside a rectangle of the screen: at its right, or where there is no room, at
    // its left.
    void open(const RECT& beside, CWnd* owner) {
        int width = kNarrowest;
        for (const MenuItem& item : items_)
            width = std::max(width, text_width(nullptr, item.text) + 2 * kGutter);
        const int height = top_of(count()) + kPadding;
        const RECT room = monitor_of(beside).rcWork;
        const int x = beside.right + width <= room.right ? beside.right : beside.left - width;
        const int y = std::min(beside.top, room.bottom - height);
        register_window_class(kMenuClass, 0);
        CreateEx(WS_EX_NOACTIVATE, kMenuClass, nullptr, WS_POPUP | WS_VISIBLE,
                 moved({0, 0, width, height}, {std::max(x, room.left), std::max(y, room.top)}),
                 owner, 0);
    }

    const MenuItem* hot_item() const { return hot_ == kNone ? nullptr : &items_[hot_]; }
    int hot() const { return hot_; }

    void set_hot(int index) {
        hot_ = index != kNone && items_[index].can_be_chosen() ? index : kNone;
        Invalidate();
    }

    // Goes to the next item that can be chosen, and round the ends.
    void step(int by) {
        int index = hot_ == kNone && by < 0 ? 0 : hot_;
        for (int tried = 0; tried < count(); ++tried) {
            index = (index + by + count()) % count();
            if (items_[index].can_be_chosen()) return set_hot(index);
        }
    }

    RECT row(int index) const {
        return {0, top_of(index), client_rect(m_hWnd).right, top_of(index + 1)};
    }

    int index_at(POINT on_screen) const {
        for (int i = 0; i < count(); ++i) {
            if (contains(row(i), screen_to_client(m_hWnd, on_screen))) return i;
        }
        return kNone;
    }

    std::u16string Describe() const override {
        std::u16string lines;
        for (const MenuItem& item : items_) {
            if (&item == hot_item()) lines += u"> ";
            lines += item.flags & MF_SEPARATOR ? u"-" : item.text;
            if (item.flags & MF_CHECKED) lines += u" (checked)";
            if (item.flags & MF_GRAYED) lines += u" (disabled)";
            lines += u'\n';
        }
        return lines;
    }

    Param WindowProc(uint32_t message, Param wParam, Param lParam) override {
        if (message != WM_PAINT) return CWnd::WindowProc(message, wParam, lParam);
        const CPaintDC dc(this);
        fill_rect(dc, client_rect(m_hWnd), look::kPanel);
        SetBkMode(dc, TRANSPARENT);
        for (int i = 0; i < count(); ++i) paint_row(dc, i);
        Draw3dRect(dc, client_rect(m_hWnd), look::kFaint, look::kFaint);
        return 0;
    }

 private:
    int count() const { return items_.size(); }

    int top_of(int index) const {
        int top = kPadding;
        for (int i = 0; i < index; ++i) top += items_[i].flags & MF_SEPARATOR ? kSeparator : kRow;
        return top;
    }

    void paint_row(HDC dc, int index) const {
        const MenuItem& item = items_[index];
        const RECT r = row(index);
        if (item.flags & MF_SEPARATOR)
            return fill_rect(dc, inflated(r, 0, -kSeparator / 2), look::kLine);
        if (index == hot_) fill_rect(dc, r, look::kAccentDim);
        const bool enabled = item.can_be_chosen();
        if (item.flags & MF_CHECKED) {
            draw_symbol(dc, {r.left, r.top, r.left + kGutter, r.bottom}, u"check", kSymbol,
                        enabled ? look::kAccent : look::kFaint);
        }
        SetTextColor(dc, enabled ? look::kText : look::kFaint);
        DrawText(dc, item.text, inflated(r, -kGutter, 0), DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
        if (item.sub_menu) {
            draw_symbol(dc, {r.right - kGutter, r.top, r.right, r.bottom}, u"chevron_right",
                        kSymbol, enabled ? look::kMuted : look::kFaint);
        }
    }

    const std::vector<MenuItem>& items_;
    int hot_ = kNone;
};

class Tracking {
 public:
    explicit Tracking(HWND owner) : owner_(owner) {}

    // The item that was chosen, or null.
    const MenuItem* run(HMENU menu, POINT at) {
        if (!open(menu, 0, {at.x, at.y, at.x, at.y})) return nullptr;
        set_cursor(LoadCursor(IDC_ARROW));
        // The menu of a program without a window gets all input. Otherwise it would stay when
        // somebody clicks elsewhere.
        if (!is_visible(owner_)) desktop::host().grab_input(levels_[0]->m_hWnd);
        desktop::track_input(levels_[0]->m_hWnd, [this](const MSG& input) {
            if (is_press(input)) return follow_key(input.wParam);
            return input.message < WM_MOUSEMOVE || follow_mouse(input);
        });
        return chosen_;
    }

 private:
    bool open(HMENU menu, int position, const RECT& beside) {
        send_message(owner_, WM_INITMENUPOPUP, as_param(menu), position);
        if (menu->items.empty()) return false;
        levels_.push_back(std::make_unique<MenuWindow>(*menu));
        levels_.back()->open(beside, CWnd::FromHandle(owner_));
        return true;
    }

    bool open_sub_menu() {
        const MenuWindow& last = *levels_.back();
        const MenuItem* item = last.hot_item();
        if (!item || !item->sub_menu) return false;
        const RECT row = client_to_screen(last.m_hWnd, last.row(last.hot()));
        return open(item->sub_menu->m_hMenu, last.hot(),
                    moved(inflated(row, -1, 0), {0, -kPadding}));
    }

    // Returns whether the menu stays open, as do the next two functions.
    bool choose(const MenuItem* item) {
        if (item && !item->sub_menu) chosen_ = item;
        return !chosen_;
    }

    bool follow_key(Param key) {
        if (key == VK_UP || key == VK_DOWN) levels_.back()->step(key == VK_UP ? -1 : 1);
        if ((key == VK_RIGHT || key == VK_RETURN) && open_sub_menu())
            return levels_.back()->step(1), true;
        if (key == VK_RETURN) return choose(levels_.back()->hot_item());
        if ((key == VK_LEFT || key == VK_ESCAPE) && levels_.size() > 1)
            return levels_.pop_back(), true;
        return key != VK_ESCAPE && key != VK_MENU;
    }

    bool follow_mouse(const MSG& input) {
        const bool press = input.message == WM_LBUTTONDOWN || input.message == WM_RBUTTONDOWN;
        const bool release = input.message == WM_LBUTTONUP || input.message == WM_RBUTTONUP;
        size_t depth = levels_.size();
        while (depth > 0 && !contains(window_rect(levels_[depth - 1]->m_hWnd), input.pt)) --depth;
        if (depth == 0) return levels_.back()->set_hot(kNone), !press;

        // The release of the press that opened the menu chooses nothing, unless the pointer has
        // moved since.
        aimed_ |= press || input.pt != opened_at_;
        MenuWindow& level = *levels_[depth - 1];
        if (const int index = level.index_at(input.pt); index != level.hot()) {
            levels_.resize(depth);
            level.set_hot(index);
            open_sub_menu();
        }
        return !release || !aimed_ || choose(level.hot_item());
    }

    const HWND owner_;
    const POINT opened_at_ = cursor_position();
    bool aimed_ = false;
    std::vector<std::unique_ptr<MenuWindow>> levels_;
    const MenuItem* chosen_ = nullptr;
};

}  // namespace

bool CMenu::TrackPopupMenu(POINT at, CWnd* owner) {
    const HWND window = CWnd::handle_of(owner);
    if (!m_hMenu || !window) return false;
    const MenuItem* chosen = Tracking(window).run(m_hMenu, at);
    return chosen && post_message(window, WM_COMMAND, low_word(chosen->id), 0);
}

}  // namespace platform
