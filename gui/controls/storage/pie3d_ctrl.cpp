#include "gui/controls/storage/pie3d_ctrl.h"

#include <algorithm>

#include "platform/text/format.h"

namespace zn {
namespace {

constexpr double kTurn = 360, kTwelveOClock = 90;
constexpr int kDiametersPerThickness = 7;

}  // namespace

int Pie3dCtrl::AddPie(double angle, double value, int at_angle, int gradation) {
    slices_.push_back({angle, value, at_angle != 0, gradation});
    repaint();
    return count_of(slices_) - 1;
}

void Pie3dCtrl::RemAll() {
    slices_.clear();
    repaint();
}

int Pie3dCtrl::SetPieValue(int index, double value) {
    if (!element_at(slices_, index)) return 0;
    slices_[index].value = value;
    return repaint(), 1;
}

int Pie3dCtrl::GetPieValue(int index, double& value) const {
    if (!element_at(slices_, index)) return 0;
    value = slices_[index].value;
    return 1;
}

int Pie3dCtrl::SetPieGrdt(int index, int gradation) {
    if (!element_at(slices_, index)) return 0;
    slices_[index].gradation = gradation;
    return repaint(), 1;
}

void Pie3dCtrl::SetTotalValue(double total) {
    total_ = total;
    repaint();
}

void Pie3dCtrl::Set3dHeight(int height) {
    least_thickness_ = height;
    repaint();
}

std::vector<Pie3dCtrl::Arc> Pie3dCtrl::arcs() const {
    std::vector<Arc> all;
    if (total_ <= 0) return all;
    double start = 0;
    for (const Slice& slice : slices_) {
        if (slice.at_angle) start = kTwelveOClock - slice.angle;
        all.push_back({start, std::clamp(slice.value / total_, 0.0, 1.0) * kTurn, slice.gradation});
        start += all.back().sweep;
    }
    return all;
}

void Pie3dCtrl::paint(HDC dc, const Drawing& drawing) {
    const RECT all = client();
    const int thickness =
        std::max(least_thickness_, std::min(all.right, all.bottom) / kDiametersPerThickness);
    for (const Arc& arc : arcs()) {
        const DrawItem* const colour = drawing.GetDrawItem(IDDRI_PIE_GRDT0 + arc.gradation);
        if (colour && arc.sweep > 0)
            fill_pie(dc, all, arc.start, arc.sweep, colour->GetColor(), thickness);
    }
}

std::u16string Pie3dCtrl::Describe() const {
    std::u16string text;
    for (const Arc& arc : arcs())
        text += format(u"%.0f %.0f %d\n", arc.start, arc.sweep, arc.gradation);
    return text;
}

}  // namespace zn
