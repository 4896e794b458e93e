// Internals of drag and drop: how a drag reaches the drop targets of this program and of others.
//
// Each thread with targets has a hidden window, its site. A drag in another program sends that
// window its steps; the offer lies in shared memory that is named after the dragging thread.
#pragma once

#include <optional>

#include "platform/desktop/exchange/drag_drop.h"

namespace platform::desktop {

struct DragStep {
    enum Kind { kOver, kDrop, kLeave };
    Kind kind;
    POINT at;
    uint32_t keys, allowed;
};

// The effect of a drop. Nothing when the program that is asked has no window at the point.
using DragAnswer = std::optional<uint32_t>;

DragAnswer drag_in_program(const DragStep& step, const Offer& offer);

// The offer of the calling thread's drag, for as long as other programs may read it.
class SharedOffer {
 public:
    explicit SharedOffer(const Offer& offer);
    ~SharedOffer() { close_object(memory_); }
    SharedOffer(const SharedOffer&) = delete;
    SharedOffer& operator=(const SharedOffer&) = delete;

 private:
    ObjectHandle memory_;
};

std::vector<HWND> far_drop_sites();
DragAnswer drag_at_site(HWND site, const DragStep& step);

}  // namespace platform::desktop
