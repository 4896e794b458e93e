#include "platform/desktop/exchange/drag_drop.h"

#include "platform/desktop/exchange/drop_site.h"
#include "platform/desktop/input/routing.h"

namespace platform {
namespace {

using desktop::DragAnswer;
using desktop::DragStep;

constexpr uint32_t kDragButtons = MK_LBUTTON | MK_RBUTTON;

// Brings the steps of one drag to the program that is under the pointer.
class Drag {
 public:
    Drag(const Offer& offer, uint32_t allowed) : offer_(offer), shared_(offer), allowed_(allowed) {}

    uint32_t move(POINT at, uint32_t keys) {
        step_ = {DragStep::kOver, at, keys & ~desktop::kMadeInput, allowed_};
        DragAnswer answer = desktop::drag_in_program(step_, offer_);
        HWND site = nullptr;
        for (auto next = sites_.begin(); !answer && next != sites_.end(); ++next) {
            if ((answer = desktop::drag_at_site(*next, step_))) site = *next;
        }
        if (site_ && site_ != site) desktop::drag_at_site(site_, {DragStep::kLeave, at, 0, 0});
        site_ = site;
        return answer.value_or(DROPEFFECT_NONE);
    }

    // Ends the drag where the last move was.
    uint32_t end(DragStep::Kind kind) {
        step_.kind = kind;
        const DragAnswer answer =
            site_ ? desktop::drag_at_site(site_, step_) : desktop::drag_in_program(step_, offer_);
        return answer.value_or(DROPEFFECT_NONE);
    }

 private:
    const Offer& offer_;
    const desktop::SharedOffer shared_;
    const uint32_t allowed_;
    const std::vector<HWND> sites_ = desktop::far_drop_sites();
    HWND site_ = nullptr;  // of the other program that the drag is over
    DragStep step_{};
};

}  // namespace

bool COleDataSource::CacheGlobalData(uint16_t format, const void* data, size_t size) {
    const std::string name = format_name(format);
    if (name.empty()) return false;
    offer_[name].assign(static_cast<const char*>(data), size);
    return true;
}

uint32_t COleDataSource::DoDragDrop(uint32_t allowed_effects) {
    // The drag has a window of its own that holds the mouse. So it goes on even if the window that
    // it comes from is hidden or destroyed.
    CWnd holder;
    if (!holder.CreateEx(WS_EX_NOACTIVATE, nullptr, nullptr, WS_POPUP, {}, nullptr, 0))
        return DROPEFFECT_NONE;
    Drag drag(offer_, allowed_effects);
    bool moved = false, dropped = false;
    desktop::track_input(holder.m_hWnd, [&](const MSG& input) {
        if (is_press(input) && input.wParam == VK_ESCAPE) return false;
        if (input.message == WM_CHAR) return true;
        const bool is_mouse = input.message >= WM_MOUSEMOVE;
        if (is_mouse && !(input.keys & kDragButtons)) return dropped = moved, false;
        moved |= is_mouse;
        if (moved) set_cursor(LoadCursor(drag.move(input.pt, input.keys) ? IDC_HAND : IDC_NO));
        return true;
    });
    set_cursor(LoadCursor(IDC_ARROW));
    return drag.end(dropped ? DragStep::kDrop : DragStep::kLeave);
}

bool COleDataObject::IsDataAvailable(uint16_t format) const {
    return offer_.contains(format_name(format));
}

std::span<char> COleDataObject::GetGlobalData(uint16_t format) {
    const auto found = offer_.find(format_name(format));
    return found == offer_.end() ? std::span<char>() : found->second;
}

}  // namespace platform
