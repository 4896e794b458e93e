// What covers the screen while a new version is installed: the maker's picture, if he has put one
// beside the programs, or a sentence.
#pragma once

#include "app/common/shared/panel_basics.h"

namespace zn {

class CoverPanel : public Panel {
 public:
    CoverPanel() : picture_(LoadImg(u"upgrading.png")) {}
    ~CoverPanel() override { DestroyImg(picture_); }

    void OnInit(InitEvent* event) override;
    void OnDraw(DrawEvent* event) override;

 private:
    const HIMG picture_;
};

}  // namespace zn
