// Drawing off the screen: what is drawn here reaches the target at the object's end, all at once
// and through the clipping that the target has then. A printer is drawn on directly.
#pragma once

#include "gui/engine/desktop.h"

namespace zn {

class MemDC : public CDC {
 public:
    // Draws in the target's coordinates. A null or empty rectangle is the target's clip box.
    explicit MemDC(CDC* target, const RECT* rect = nullptr);
    // Draws into the caller's bitmap, which still holds the picture afterwards. On the target, the
    // bitmap's top left corner lies at (0, 0).
    MemDC(CDC* target, const CBitmap& bitmap);
    ~MemDC() override;

 private:
    void open(std::shared_ptr<platform::Picture> picture);

    CDC* target_;
    RECT rect_{};
};

}  // namespace zn
