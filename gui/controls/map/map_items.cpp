#include "gui/controls/map/map_items.h"

namespace zn {

MapView::MapView(SIZE picture, float its_scale, SIZE window, POINT scrolled) : scale(its_scale) {
    const SIZE size{static_cast<int>(picture.cx * scale), static_cast<int>(picture.cy * scale)};
    const int left = size.cx < window.cx ? (window.cx - size.cx) / 2 : -scrolled.x;
    const int top = size.cy < window.cy ? (window.cy - size.cy) / 2 : -scrolled.y;
    whole = {left, top, left + size.cx, top + size.cy};
}

POINT MapView::to_map(POINT at) const {
    return {static_cast<int>((at.x - whole.left) / scale),
            static_cast<int>((at.y - whole.top) / scale)};
}

POINT MapView::to_window(POINT at) const {
    return {whole.left + static_cast<int>(at.x * scale),
            whole.top + static_cast<int>(at.y * scale)};
}

const MapItems::Item* MapItems::find(Key key) const {
    return IsExistType(key.type) ? element_at(items_.at(key.type), key.index) : nullptr;
}

int MapItems::InsertItem(uint32_t type, int index, POINT point, int angle, Param data) {
    if (index != -1 && !find({type, index})) return -1;
    if (index == -1) index = GetItemCount(type);
    if (find(selected_) && selected_.type == type && selected_.index >= index) ++selected_.index;
    items_[type].insert(items_[type].begin() + index, {point, angle, data});
    return on_change(), index;
}

int MapItems::RemItem(uint32_t type, int index) {
    if (find({type, index})) tell(kItemRemoved, {type, index});
    if (!find({type, index})) return 0;
    items_[type].erase(items_[type].begin() + index);
    if (items_[type].empty()) items_.erase(type);
    if (selected_ == Key{type, index}) selected_ = {};
    if (selected_.type == type && selected_.index > index) --selected_.index;
    return on_change(), 1;
}

int MapItems::RemType(uint32_t type) {
    for (int index = 0; index < GetItemCount(type); ++index) tell(kItemRemoved, {type, index});
    if (selected_.type == type) selected_ = {};
    on_change();
    return items_.erase(type);
}

void MapItems::RemAllItem() {
    while (!items_.empty()) RemType(items_.begin()->first);
    selected_ = {};
}

template <class Value>
int MapItems::set(Key key, Value Item::* field, Value value) {
    if (!find(key)) return 0;
    items_[key.type][key.index].*field = value;
    return on_change(), 1;
}

int MapItems::SetItemPoint(uint32_t type, int index, POINT point) {
    return set({type, index}, &Item::point, point);
}
int MapItems::SetItemAngle(uint32_t type, int index, int angle) {
    return set({type, index}, &Item::angle, angle);
}
int MapItems::SetItemData(uint32_t type, int index, Param data) {
    return set({type, index}, &Item::data, data);
}

int MapItems::GetItemPoint(uint32_t type, int index, POINT& point) const {
    const Item* const item = find({type, index});
    return item && (point = item->point, true);
}

int MapItems::GetItemAngle(uint32_t type, int index, int& angle) const {
    const Item* const item = find({type, index});
    return item && (angle = item->angle, true);
}

Param MapItems::GetItemData(uint32_t type, int index) const {
    const Item* const item = find({type, index});
    return item ? item->data : 0;
}

}  // namespace zn
