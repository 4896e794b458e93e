#include "gui/engine/drawings/mem_dc.h"

#include "platform/drawing/picture.h"

namespace zn {

MemDC::MemDC(CDC* target, const RECT* rect) : target_(target) {
    if (IsRectEmpty(rect)) {
        target->GetClipBox(&rect_);
    } else {
        rect_ = *rect;
    }
    open(target->IsPrinting() ? nullptr
                              : std::make_shared<Picture>(width_of(rect_), height_of(rect_)));
}

MemDC::MemDC(CDC* target, const CBitmap& bitmap) : target_(target) {
    const std::shared_ptr<Picture> picture = bitmap_picture(bitmap);
    if (picture) rect_ = picture->bounds();
    open(target->IsPrinting() ? nullptr : picture);
}

// Shifts the picture to rect_ without SetWindowOrg and SetViewportOrg, because the code that draws
// may call these itself.
void MemDC::open(std::shared_ptr<Picture> picture) {
    Attach(picture ? make_dc({picture, {-rect_.left, -rect_.top}, picture->bounds(), nullptr})
                   : target_->m_hDC);
}

MemDC::~MemDC() {
    if (m_hDC == target_->m_hDC) {
        Detach();
        return;
    }
    SetWindowOrg(0, 0);
    SetViewportOrg(0, 0);
    target_->BitBlt(rect_.left, rect_.top, width_of(rect_), height_of(rect_), this, rect_.left,
                    rect_.top);
}

}  // namespace zn
