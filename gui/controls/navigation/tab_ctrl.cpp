#include "gui/controls/navigation/tab_ctrl.h"

#include <algorithm>
#include <utility>

namespace zn {
namespace {

using namespace tab_style;

constexpr int kPadding = 16;  // on both sides of a tab that is as wide as its content
constexpr int kInset = 10, kIconGap = 5, kFocusInset = 4;
constexpr int kMostIcons = 10;

constexpr LookIds kBody{IDDRI_TAB, IDDRI_TAB_HOVER, IDDRI_TAB_PRESSED, IDDRI_TAB_DISABLED};
constexpr LookIds kInk{IDDRI_TAB_TCOLOR, IDDRI_TAB_TCOLOR_HOVER, IDDRI_TAB_TCOLOR_PRESSED,
                       IDDRI_TAB_TCOLOR_DISABLED};
// The ids of the further tabs follow these.
constexpr LookIds kIcon{IDDRI_TAB_ICON00, IDDRI_TAB_ICON00_HOVER, IDDRI_TAB_ICON00_PRESSED,
                        IDDRI_TAB_ICON00_DISABLED};

}  // namespace

int TabCtrl::AddItem(int index, const char16_t* text, int) {
    if (index < 0 || index > count()) index = count();
    texts_.insert(texts_.begin() + index, text ? text : u"");
    if (selected_ >= index) ++selected_;
    Invalidate(false);
    return index;
}

void TabCtrl::RemAllItem() {
    texts_.clear();
    SetCurSel(-1);
}

void TabCtrl::SetCurSel(int index) {
    selected_ = index >= 0 && index < count() ? index : -1;
    Invalidate(false);
}

std::u16string TabCtrl::Describe() const {
    std::u16string lines;
    for (int i = 0; i < count(); ++i) lines += (i == selected_ ? u"*" : u"") + texts_[i] + u'\n';
    return lines;
}

int TabCtrl::icon_room(int index) const {
    const int width =
        index < kMostIcons ? or_empty(GetDrawing(kDrawOwn)).GetWidth(kIcon.normal + index) : 0;
    return width ? width + kIconGap : 0;
}

int TabCtrl::content_width(int index) const {
    return icon_room(index) + text_width(GetFontFromId(), texts_[index]);
}

std::vector<RECT> TabCtrl::layout() const {
    const RECT all = client();
    std::vector<RECT> tabs;
    for (int index = 0, left = 0; index < count(); ++index) {
        const int right = IsStyle(kVariable) ? left + content_width(index) + 2 * kPadding
                                             : all.right * (index + 1) / count();
        tabs.push_back({std::exchange(left, right), 0, right, all.bottom});
    }
    return tabs;
}

int TabCtrl::tab_at(POINT point) const {
    const std::vector<RECT> tabs = layout();
    const auto found = std::ranges::find_if(tabs, [&](RECT tab) { return contains(tab, point); });
    return found == tabs.end() ? -1 : static_cast<int>(found - tabs.begin());
}

void TabCtrl::hover(int index) {
    if (std::exchange(hovered_, index) != index) Invalidate(false);
}

// Notifies last, because the owner may refill the control meanwhile.
void TabCtrl::choose(int index) {
    if (index < 0 || index >= count() || index == selected_) return;
    SetCurSel(index);
    Notify(kTabChanged, index);
}

int TabCtrl::OnMousePress(MouseEvent* event) {
    if (!(event->keys & MK_LBUTTON)) return 0;
    SetFocus();
    choose(tab_at(event->point));
    return 1;
}

int TabCtrl::OnMouseMove(MouseEvent* event) {
    hover(tab_at(event->point));
    return 0;
}

Param TabCtrl::DefWindowProc(uint32_t message, Param wParam, Param lParam) {
    if (message == WM_MOUSELEAVE) hover(-1);
    return DrawnCtrl::DefWindowProc(message, wParam, lParam);
}

int TabCtrl::OnKeyPress(KeyEvent* event) {
    if (event->key != VK_LEFT && event->key != VK_RIGHT) return DrawnCtrl::OnKeyPress(event);
    choose(selected_ + (event->key == VK_RIGHT ? 1 : -1));
    return 1;
}

void TabCtrl::paint_tab(HDC dc, const Drawing& drawing, int index, const RECT& rect) const {
    Look look = index == selected_  ? Look::kPressed
                : index == hovered_ ? Look::kHover
                                    : Look::kNormal;
    if (!IsEnableWnd()) look = Look::kDisabled;
    drawing.Draw(index == selected_ ? kBody.pressed : kBody[look], dc, rect);
    if (shows_focus(m_hWnd) && index == std::max(selected_, 0))
        DrawFocusRect(dc, CRect(inflated(rect, -kFocusInset, -kFocusInset)));

    const int spare = std::max(0, width_of(rect) - content_width(index));
    const int inset = std::min(kInset, spare / 2);
    RECT text = rect;
    text.left += IsStyle(kCenter) ? spare / 2 : IsStyle(kRight) ? spare - inset : inset;
    if (const int room = icon_room(index)) {
        const uint32_t icon = kIcon[look] + index;
        paint_icon(dc, drawing, icon, centred_at(text.left, rect, drawing.GetHeight(icon)), look);
        text.left += room;
    }
    const uint32_t height = IsStyle(kVCenter) ? DT_VCENTER : IsStyle(kBottom) ? DT_BOTTOM : DT_TOP;
    paint_text(dc, GetFontFromId(), GetColorFromId(kInk[look]), texts_[index], text,
               DT_SINGLELINE | DT_END_ELLIPSIS | height);
}

void TabCtrl::OnDraw(DrawEvent* event) {
    DrawBkgnd(event);
    const std::vector<RECT> tabs = layout();
    for (int index = 0; index < count(); ++index)
        paint_tab(*event->dc, or_empty(event->drawing), index, tabs[index]);
}

}  // namespace zn
