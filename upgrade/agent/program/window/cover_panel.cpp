#include "upgrade/agent/program/window/cover_panel.h"

namespace zn {

void CoverPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    if (picture_) show_ctrl(*this, u"IDC_UPG_WORKING", false);
}

void CoverPanel::OnDraw(DrawEvent* event) {
    Panel::OnDraw(event);
    if (!picture_) return;
    const POINT at{(event->rect->right - GetImgWidth(picture_)) / 2,
                   (event->rect->bottom - GetImgHeight(picture_)) / 2};
    DrawImage(*event->dc, &at, picture_);
}

}  // namespace zn
