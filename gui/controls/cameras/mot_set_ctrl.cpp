#include "gui/controls/cameras/mot_set_ctrl.h"

#include <algorithm>

namespace zn {
namespace {

// The marks let the picture through, because a user mostly marks the whole of it and still wants to
// see it.
constexpr int kMarkOpacity = 90, kOtherOpacity = 140, kLatticeOpacity = 70;

// Where the part `index` begins when a length is divided into parts. The last part has the size
// `last`; when that is 0, all parts are equal.
int edge_of(int index, int parts, int last, int length) {
    if (index >= parts) return length;
    return last > 0 && parts > 1 ? std::max(length - last, 0) * index / (parts - 1)
                                 : length * index / parts;
}

}  // namespace

void MotSetCtrl::SetImg(const uint8_t* rgb24, int width, int height) {
    const HIMG picture = LoadImg(rgb24, width, height);
    SetImg(picture);
    own_picture_.reset(picture);
}

void MotSetCtrl::SetImg(HIMG borrowed) {
    own_picture_.reset();
    painter_ = nullptr;
    picture_ = borrowed;
    if (borrowed) GetImgSize(borrowed, &size_.cx, &size_.cy);
    repaint();
}

void MotSetCtrl::SetImg(Painter painter, SIZE picture) {
    painter_ = std::move(painter);
    size_ = picture;
    repaint();
}

// The top left corner of a block. The blocks leave the picture's last column and row of pixels
// free, for the last lines of the lattice.
POINT MotSetCtrl::corner_of(const Zone& zone, int column, int row) const {
    const RECT all = place_for(size_);
    return {all.left + edge_of(column, zone.columns, zone.last_width, width_of(all) - 1),
            all.top + edge_of(row, zone.rows, zone.last_height, height_of(all) - 1)};
}

POINT MotSetCtrl::block_at(const Zone& zone, POINT point) const {
    POINT block{};
    while (block.x + 1 < zone.columns && corner_of(zone, block.x + 1, 0).x <= point.x) ++block.x;
    while (block.y + 1 < zone.rows && corner_of(zone, 0, block.y + 1).y <= point.y) ++block.y;
    return block;
}

int MotSetCtrl::OnMousePress(MouseEvent* event) {
    SetFocus();
    if (!current_zone() || event->keys & MK_MBUTTON) return 0;
    span_.start = span_.end = block_at(*current_zone(), event->point);
    return begin_drag(), 1;
}

int MotSetCtrl::OnMouseMove(MouseEvent* event) {
    if (!is_dragging() || !current_zone()) return 0;
    if (const POINT block = block_at(*current_zone(), event->point); block != span_.end)
        span_.end = block, repaint();
    return 1;
}

int MotSetCtrl::OnMouseRelease(MouseEvent* event) {
    if (!end_drag() || !current_zone()) return 0;
    span_.end = block_at(*current_zone(), event->point);
    return change_blocks(event->keys & MK_LBUTTON), 1;
}

void MotSetCtrl::change_blocks(bool set) {
    fill(GetCurZone(), span_.cells(), set);
    Notify(kChanged, set);
}

int MotSetCtrl::OnKeyPress(KeyEvent* event) {
    const Zone* const zone = current_zone();
    if (!zone) return ChartCtrl::OnKeyPress(event);
    const POINT size{zone->columns, zone->rows};
    if (event->key == VK_SPACE) {
        span_ = span_.within(size);
        return change_blocks(!zone->has_all(kSet, span_.cells())), 1;
    }
    if (!span_.follow(event->key, is_key_down(VK_SHIFT), size)) return ChartCtrl::OnKeyPress(event);
    return repaint(), 1;
}

void MotSetCtrl::paint(HDC dc, const Drawing&) {
    const RECT all = place_for(size_);
    fill_rect(dc, client(), platform::look::kVideo);
    painter_ ? painter_(dc, all) : DrawImage(dc, &all, picture_);
    const Zone* const zone = current_zone();
    if (!zone) return;
    const RECT dragged = is_dragging() ? span_.cells() : RECT{};
    for (int i = 0; i < count_of(zone->blocks); ++i) {
        const int column = i % zone->columns, row = i / zone->columns;
        const uint32_t colour = contains(dragged, {column, row}) ? IDDRI_MST_TEMP_DOT_COLOR
                                : zone->has(kTest, column, row)  ? IDDRI_MST_TEST_DOT_COLOR
                                : zone->has(kSet, column, row)   ? IDDRI_MST_DOT_COLOR
                                                                 : 0;
        if (!colour) continue;
        const POINT from = corner_of(*zone, column, row),
                    to = corner_of(*zone, column + 1, row + 1);
        const bool own = mark_ && colour == IDDRI_MST_DOT_COLOR;
        fill_rect(dc, {from.x, from.y, to.x, to.y}, own ? *mark_ : GetColorFromId(colour),
                  colour == IDDRI_MST_DOT_COLOR ? kMarkOpacity : kOtherOpacity);
    }
    const COLORREF lattice = GetColorFromId(IDDRI_MST_LATTICE_COLOR);
    for (int column = 0; column <= zone->columns; ++column) {
        const int x = corner_of(*zone, column, 0).x;
        fill_rect(dc, {x, all.top, x + 1, all.bottom}, lattice, kLatticeOpacity);
    }
    for (int row = 0; row <= zone->rows; ++row) {
        const int y = corner_of(*zone, 0, row).y;
        fill_rect(dc, {all.left, y, all.right, y + 1}, lattice, kLatticeOpacity);
    }
    const RECT cells = span_.within({zone->columns, zone->rows}).cells();
    const POINT from = corner_of(*zone, cells.left, cells.top),
                to = corner_of(*zone, cells.right, cells.bottom);
    paint_focus(dc, {from.x, from.y, to.x + 1, to.y + 1});
}

std::u16string MotSetCtrl::Describe() const {
    std::u16string text;
    const Zone* const zone = current_zone();
    for (int i = 0; zone && i < count_of(zone->blocks); ++i) {
        if (i > 0 && i % zone->columns == 0) text += u'\n';
        text += zone->blocks[i] & kTest ? u'!' : zone->blocks[i] & kSet ? u'#' : u'.';
    }
    return text;
}

}  // namespace zn
