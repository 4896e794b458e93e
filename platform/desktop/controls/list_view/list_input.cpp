// What mouse and keys do in a list view. The functions that return bool here return false when the
// control was destroyed meanwhile.

#include <algorithm>

#include "platform/desktop/controls/list_view/list_view.h"

namespace platform {

// Takes the selection from all items outside first..last, and gives it to those inside.
bool CListCtrl::select_only(int first, int last) {
    for (int index = 0; selected_count_ > 0 && has(index); ++index) {
        const bool outside = index < first || index > last;
        if (outside && (rows_[index].state & LVIS_SELECTED) &&
            !change_state(index, 0, LVIS_SELECTED))
            return false;
    }
    for (int index = first; index <= last; ++index) {
        const uint32_t state = first == last ? LVIS_SELECTED | LVIS_FOCUSED : LVIS_SELECTED;
        if (!change_state(index, state, state)) return false;
    }
    return true;
}

// Where several items can be selected, Shift selects all from the mark to `index`, and Ctrl without
// Shift leaves the selection as it is.
bool CListCtrl::go_to(int index, bool with_shift, bool with_control) {
    if (!has(index)) return true;
    const bool several = !has_style(LVS_SINGLESEL);
    if (!(several && with_shift && has(mark_))) mark_ = index;
    EnsureVisible(index);
    const bool selects = !several || with_shift || !with_control;
    if (selects && !select_only(std::min(mark_, index), std::max(mark_, index))) return false;
    return change_state(index, LVIS_FOCUSED, LVIS_FOCUSED);
}

bool CListCtrl::tell_of_click(int32_t code, POINT at) {
    const int column = view_kind() == LVS_REPORT ? header_.column_at(at.x + scrolled().x) : 0;
    return tell_of_item(code,
                        {.iItem = HitTest(at), .iSubItem = std::max(0, column), .ptAction = at});
}

void CListCtrl::press_event(POINT at, uint32_t keys, bool twice) {
    const bool shift = keys & MK_SHIFT, control = keys & MK_CONTROL;
    click_follows_ = !twice;
    if (!take_focus()) return;
    const int index = HitTest(at);
    const bool toggles = control && !shift && !has_style(LVS_SINGLESEL);
    const POINT before = scrolled();
    if (index < 0 && !shift && !control && !select_only(0, -1)) return;
    if (!go_to(index, shift, control)) return;
    // go_to may have scrolled the row into view, and the click moves with it.
    clicked_at_ = at + before - scrolled();
    if (toggles && !change_state(index, ~GetItemState(index, LVIS_SELECTED), LVIS_SELECTED)) return;
    if (!twice) return;
    ReleaseCapture();  // a window that opens on a double click needs the mouse
    tell_of_click(NM_DBLCLK, clicked_at_);
}

void CListCtrl::release_event(POINT) {
    if (click_follows_) tell_of_click(NM_CLICK, clicked_at_);
}

void CListCtrl::right_click(POINT at, bool pressed) {
    if (!pressed) return void(tell_of_click(NM_RCLICK, at));
    const int index = HitTest(at);
    if (take_focus() && !GetItemState(index, LVIS_SELECTED)) go_to(index, false, false);
}

void CListCtrl::key_event(uint32_t key) {
    NMLVKEYDOWN notice{{}, key};
    if (!notify_parent(LVN_KEYDOWN, notice.hdr)) return;
    const bool shift = is_key_down(VK_SHIFT), control = is_key_down(VK_CONTROL);
    if (key == 'A' && control) return void(SetItemState(-1, LVIS_SELECTED, LVIS_SELECTED));
    if (key == VK_SPACE) {
        const uint32_t was = control ? GetItemState(focused_, LVIS_SELECTED) : 0;
        return void(change_state(focused_, ~was, LVIS_SELECTED));
    }
    if (view_kind() == LVS_REPORT && (key == VK_LEFT || key == VK_RIGHT)) {
        return scroll_to(scrolled() + POINT{key == VK_LEFT ? -kRowHeight : kRowHeight, 0});
    }
    const Grid g = grid();
    const KeySteps steps{g.by_columns ? 1 : g.run, g.by_columns ? g.run : 1,
                         std::max(g.run, GetCountPerPage() - g.run)};
    go_to(index_after_key(key, focused_, GetItemCount(), steps), shift, control);
}

void CListCtrl::character_event(char16_t letter) {
    go_to(typing_.find(letter, focused_, GetItemCount(),
                       [this](int index) { return GetItemText(index, 0); }),
          false, false);
}

}  // namespace platform
