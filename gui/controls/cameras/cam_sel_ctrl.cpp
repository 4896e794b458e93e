#include "gui/controls/cameras/cam_sel_ctrl.h"

#include <algorithm>

#include "gui/controls/shared/cell_span.h"
#include "platform/text/format.h"

namespace zn {
namespace {

constexpr int kMaskBits = 64;

}  // namespace

void CamSelCtrl::SetCamCount(int count) {
    cells_.assign(std::max(count, 0), {});
    repaint();
}

void CamSelCtrl::SetColCount(int columns) {
    columns_ = std::max(columns, 1);
    repaint();
}

int CamSelCtrl::SetCamSel(int first, int last, int value) {
    first = std::max(first, 0);
    last = std::min(last, GetCamCount() - 1);
    for (int cam = first; cam <= last; ++cam) cells_[cam].selected = value;
    repaint();
    return first <= last;
}

int CamSelCtrl::SetCamSelMask(uint64_t mask) {
    for (int cam = 0; cam < GetCamCount(); ++cam)
        SetCamSel(cam, cam < kMaskBits && mask >> cam & 1);
    return !cells_.empty();
}

int CamSelCtrl::GetCamSel(uint64_t& mask) const {
    for (int cam = 0; cam < std::min(GetCamCount(), kMaskBits); ++cam) {
        const uint64_t bit = uint64_t{1} << cam;
        mask = cells_[cam].selected ? mask | bit : mask & ~bit;
    }
    return !cells_.empty();
}

int CamSelCtrl::SetCamEnable(int cam, int enable, int) {
    return element_at(cells_, cam) && SetCamEnableRange(cam, cam, enable);
}

int CamSelCtrl::SetCamEnableRange(int first, int last, int enable, int) {
    for (int cam = std::max(first, 0); cam <= std::min(last, GetCamCount() - 1); ++cam)
        cells_[cam].disabled = !enable;
    return repaint(), 1;
}

RECT CamSelCtrl::rect_of(int cam) const {
    const RECT all = client();
    const int column = cam % columns_, row = cam / columns_;
    return {all.right * column / columns_, all.bottom * row / row_count(),
            all.right * (column + 1) / columns_, all.bottom * (row + 1) / row_count()};
}

int CamSelCtrl::cam_at(POINT point) const {
    for (int cam = 0; cam < GetCamCount(); ++cam) {
        if (contains(rect_of(cam), point)) return cam;
    }
    return -1;
}

int CamSelCtrl::OnMousePress(MouseEvent* event) {
    SetFocus();
    if (event->keys & MK_MBUTTON) return 0;
    selects_ = !(event->keys & MK_RBUTTON);
    first_ = current_ = cam_at(event->point);
    return begin_drag(), 1;
}

int CamSelCtrl::OnMouseMove(MouseEvent* event) {
    if (!is_dragging()) return 0;
    if (const int cam = cam_at(event->point); cam != current_) current_ = cam, repaint();
    return 1;
}

int CamSelCtrl::OnMouseRelease(MouseEvent* event) {
    if (!end_drag()) return 0;
    current_ = cam_at(event->point);
    return change_run(selects_ && !(first_ == current_ && IsCamSel(first_))), 1;
}

// Leaves disabled cells as they are: panels disable the cameras to which the user has no right, and
// store the selection that they read here.
void CamSelCtrl::change_run(bool value) {
    tagNMCamSel record{
        {nullptr, 0, kChanged}, std::min(first_, current_), std::max(first_, current_)};
    if (record.first < 0) return;
    bool reached_any = false;
    for (int cam = record.first; cam <= record.last && cam < GetCamCount(); ++cam) {
        if (!cells_[cam].disabled) reached_any = SetCamSel(cam, value);
    }
    if (reached_any) SendNotify(&record.hdr);
}

int CamSelCtrl::OnKeyPress(KeyEvent* event) {
    if (cells_.empty()) return ChartCtrl::OnKeyPress(event);
    const int last = GetCamCount() - 1;
    first_ = std::clamp(first_, 0, last);
    current_ = std::clamp(current_, 0, last);
    if (event->key == VK_SPACE) {
        const auto [from, to] = std::minmax(first_, current_);
        const auto is_left_out = [](const Cell& cell) { return !cell.disabled && !cell.selected; };
        return change_run(std::any_of(&cells_[from], &cells_[to] + 1, is_left_out)), 1;
    }
    CellSpan way{{}, {current_ % columns_, current_ / columns_}};
    if (!way.follow(event->key, true, {columns_, row_count()})) return ChartCtrl::OnKeyPress(event);
    current_ = std::min(way.end.y * columns_ + way.end.x, last);
    if (!is_key_down(VK_SHIFT)) first_ = current_;
    return repaint(), 1;
}

void CamSelCtrl::paint(HDC dc, const Drawing& drawing) {
    const auto [first, last] = std::minmax(first_, current_);
    for (int cam = 0; cam < GetCamCount(); ++cam) {
        const bool dragged = is_dragging() && first >= 0 && cam >= first && cam <= last;
        const auto [face, ink] =
            cells_[cam].disabled ? std::pair(IDDRI_CSL_BTN_DISABLED, IDDRI_CSL_BTN_DISABLED_TCOLOR)
            : (dragged ? selects_ : cells_[cam].selected)
                ? std::pair(IDDRI_CSL_BTN_PRESSED, IDDRI_CSL_BTN_PRESSED_TCOLOR)
                : std::pair(IDDRI_CSL_BTN, IDDRI_CSL_BTN_TCOLOR);
        drawing.Draw(face, dc, rect_of(cam));
        if (cells_[cam].disabled && cells_[cam].selected) {
            drawing.Draw(IDDRI_CSL_BTN_PRESSED, dc, rect_of(cam));
            paint_veil(dc, rect_of(cam));
        }
        draw_text(dc, format(u"%d", cam + 1), rect_of(cam), ink);
        if (first >= 0 && cam >= first && cam <= last)
            paint_focus(dc, inflated(rect_of(cam), -1, -1));
    }
}

std::u16string CamSelCtrl::Describe() const {
    std::u16string text;
    for (int cam = 0; cam < GetCamCount(); ++cam) {
        if (cells_[cam].selected) text += format(text.empty() ? u"%d" : u" %d", cam + 1);
    }
    return text;
}

}  // namespace zn
