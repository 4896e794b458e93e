// How full the storage is, as a flat ring. Slices may overlap: each is painted over those before
// it, and the first is usually the whole ring.
#pragma once

#include "gui/controls/chart/chart_ctrl.h"

namespace zn {

class Pie3dCtrl : public ChartCtrl {
 public:
    static constexpr int32_t kDoubleClicked = -99;

    Pie3dCtrl() : ChartCtrl(kCtrlPie, u"Pie3dCtrl") {}

    // Adds a slice and returns its index. The slice runs clockwise from the end of the slice
    // before it. With `at_angle` set, it begins at `angle` instead, which is measured
    // anticlockwise: 0 is three o'clock, 90 is twelve. The slice's colour is IDDRI_PIE_GRDT with
    // the number `gradation`.
    int AddPie(double angle, double value, int at_angle, int gradation);
    void RemAll();
    // These three answer 0 for no such slice.
    int SetPieValue(int index, double value);
    int GetPieValue(int index, double& value) const;
    int SetPieGrdt(int index, int gradation);

    // The value of a whole turn. With 0 or less nothing is painted.
    void SetTotalValue(double total);
    double GetTotalValue() const { return total_; }
    // `height` is the least thickness of the ring, from its inner to its outer edge. The ring
    // itself is painted flat.
    void Set3dHeight(int height);

    int OnMouseDblClk(MouseEvent*) override { return Notify(kDoubleClicked), 1; }
    // For each slice "<from> <sweep> <gradation>", in degrees from twelve o'clock.
    std::u16string Describe() const override;

 private:
    struct Slice {
        double angle, value;
        bool at_angle;
        int gradation;
    };
    struct Arc {
        double start, sweep;
        int gradation;
    };

    std::vector<Arc> arcs() const;
    void paint(HDC dc, const Drawing& drawing) override;

    std::vector<Slice> slices_;
    double total_ = 100;
    int least_thickness_ = 0;
};

}  // namespace zn
