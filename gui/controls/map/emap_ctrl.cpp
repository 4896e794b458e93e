#include "gui/controls/map/emap_ctrl.h"

#include <cmath>

#include "gui/engine/drawings/img_list.h"
#include "gui/engine/exchange/clip.h"
#include "gui/engine/helpers/utilities.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr int kMarkerRadius = 2;

uint16_t format_named(const char16_t* name) {
    RegClipFormat(name);
    return GetClipFormat(name);
}

RECT square_around(POINT point, int across, int down) {
    return inflated({point.x, point.y, point.x, point.y}, across, down);
}

}  // namespace

void EmapCtrl::OnInit(InitEvent* event) {
    ChartCtrl::OnInit(event);
    own_format_ = format_named(GetIntClipFormat());
    EnableDropTarget(1);
}

void EmapCtrl::OnRelease(ReleaseEvent* event) {
    RemAllItem();
    ChartCtrl::OnRelease(event);
}

void EmapCtrl::SetExtClipFormat(const char16_t* name) {
    if (name) outside_format_ = format_named(name);
}

// ---- The map

int EmapCtrl::SetMapFile(const char16_t* path) {
    if (!path) return 0;
    map_.reset(LoadImg(path));
    file_ = map_ ? path : u"";
    SetScaleFactor(scale_);
    return map_ != nullptr;
}

void EmapCtrl::SetScaleFactor(float scale) {
    scale_ = scale > 0 ? scale : 1;
    lay_out();
    content_changed();
    repaint();
}

void EmapCtrl::GetScaleRect(RECT& rect) const { rect = CRect({}, CRect(view().whole).Size()); }

MapView EmapCtrl::view() const {
    return {{GetImgWidth(map_.get()), GetImgHeight(map_.get())},
            scale_,
            {client().right, client().bottom},
            {scroll_pos(m_hWnd, SB_HORZ), scrolled()}};
}

void EmapCtrl::lay_out() {
    if (is_empty(client())) return;
    ScrlInfo bar(SIF_RANGE | SIF_PAGE);
    bar.nMax = std::max(width_of(view().whole) - 1, 0);
    bar.nPage = client().right;
    set_scroll_info(m_hWnd, SB_HORZ, bar);
}

void EmapCtrl::OnHorzScrl(ScrlEvent* event) {
    const Param request = make_param(event->code, event->position);
    set_scroll_pos(m_hWnd, SB_HORZ, scrolled_position(m_hWnd, SB_HORZ, request, line_height()));
    repaint();
}

void EmapCtrl::paint(HDC dc, const Drawing& drawing) {
    if (!map_) return;
    const MapView now = view();
    DrawRectLine(dc, CRect(inflated(now.whole, 1, 1)), look::kMapFrame, 1);
    DrawImage(dc, &now.whole, map_.get(), opacity_);
    for (const auto& [type, list] : items()) {
        for (int index = 0; icons_ && index < count_of(list); ++index) {
            const POINT at = now.to_window(list[index].point);
            drawing.DrawCentered(
                selected() == Key{type, index} ? IDDRI_EMP_ITEM_SEL : IDDRI_EMP_ITEM, dc,
                square_around(at, 0, 0));
            icons_->DrawAngleImg(dc, GetTypeImage(type), &at, list[index].angle);
        }
    }
    fill_rect(dc, drop_marker_, look::kMapMarker);
}

std::u16string EmapCtrl::Describe() const {
    std::u16string text;
    for (const auto& [type, list] : items()) {
        for (int index = 0; index < count_of(list); ++index) {
            text += format(u"%s%d %d %d\n", selected() == Key{type, index} ? u"*" : u"", type,
                           list[index].point.x, list[index].point.y);
        }
    }
    return text;
}

// ---- The user

Param EmapCtrl::ask(int32_t code, Key key, POINT point) {
    tagNMEmapItem record{
        {nullptr, 0, code}, key.type, key.index, point, 0, GetItemData(key.type, key.index)};
    if (code == kItemDropped) GetItemAngle(key.type, key.index, record.angle);
    return SendNotify(&record.hdr);
}

// An icon keeps its size on the screen when the map is scaled, and so does the area that takes its
// clicks.
std::optional<EmapCtrl::Key> EmapCtrl::item_at(POINT point) const {
    for (const auto& [type, list] : items()) {
        for (int index = 0; icons_ && index < count_of(list); ++index) {
            const POINT at = view().to_window(list[index].point);
            if (contains(square_around(at, icons_->GetWidth() / 2, icons_->GetHeight() / 2), point))
                return Key{type, index};
        }
    }
    return {};
}

int EmapCtrl::OnMousePress(MouseEvent* event) {
    SetFocus();
    pressed_at_.reset();
    const std::optional<Key> hit = item_at(event->point);
    if (!hit || !(event->keys & MK_LBUTTON)) return 0;
    SetSelItem(hit->type, hit->index);
    pressed_at_ = event->point;
    return tell(kItemClicked, *hit), 1;
}

int EmapCtrl::OnMouseMove(MouseEvent* event) {
    if (!(event->keys & MK_LBUTTON)) pressed_at_.reset();
    if (!pressed_at_ || !editing_) return 0;
    const POINT way = event->point - *pressed_at_;
    if (std::hypot(way.x, way.y) < drag_distance_) return 0;
    pressed_at_.reset();
    const Key key = selected();
    const HDRAG drag = CreateDrag();
    SetDragData(drag, own_format_, &key, sizeof key);
    StartDrag(drag, DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK);
    DestroyDrag(drag);
    return 1;
}

int EmapCtrl::OnMouseDblClk(MouseEvent*) {
    pressed_at_.reset();
    return tell(kDoubleClicked, selected()), 1;
}

bool EmapCtrl::takes(HDRAG drag) const {
    return map_ && editing_ &&
           (IsDragDataFormat(drag, outside_format_) || IsDragDataFormat(drag, own_format_));
}

void EmapCtrl::mark_drop(const RECT& marker) {
    InvalidateRect(&drop_marker_, false);
    drop_marker_ = marker;
    InvalidateRect(&drop_marker_, false);
}

uint32_t EmapCtrl::OnDragOver(HDRAG drag, uint32_t, CPoint point) {
    if (!takes(drag)) return DROPEFFECT_NONE;
    mark_drop(square_around(point, kMarkerRadius, kMarkerRadius));
    return DROPEFFECT_COPY;
}

// The dragged item may come from another map, or from another program, and need not exist here.
void EmapCtrl::OnDrop(HDRAG drag, uint32_t, uint32_t, CPoint point) {
    mark_drop({});
    if (!takes(drag)) return;
    const POINT on_map = view().to_map(point);
    if (const void* const data = GetDragData(drag, outside_format_, 1)) {
        tagNMEmapDrop record{
            {nullptr, 0, kDataDropped}, on_map, data, GetDragDataSize(drag, outside_format_)};
        SendNotify(&record.hdr);
    } else if (const Key* const key = GetDragData<Key>(drag, own_format_); key && find(*key)) {
        if (ask(kItemDropped, *key, on_map) == 0) SetItemPoint(key->type, key->index, on_map);
    }
}

}  // namespace zn
