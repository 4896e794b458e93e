// A bar that shows how much of a job is done. Its range is 0 to 100 at first.
#pragma once

#include "gui/controls/shared/range.h"
#include "gui/engine/engine.h"

namespace zn {

class PrgsCtrl : public DrawnCtrl {
 public:
    PrgsCtrl() : DrawnCtrl(kCtrlProgress, u"PrgsCtrl") {}

    void SetRange(int lower, int upper);
    void SetPos(int position);

    void OnDraw(DrawEvent* event) override;
    std::u16string Describe() const override;  // "40%"

 private:
    std::u16string percentage() const;

    Range range_;
};

}  // namespace zn
