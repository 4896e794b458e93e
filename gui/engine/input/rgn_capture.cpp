#include "gui/engine/input/rgn_capture.h"

#include <utility>

#include "gui/engine/helpers/windows.h"

namespace zn {
namespace {

constexpr uint32_t kButtons = MK_LBUTTON | MK_RBUTTON | MK_MBUTTON;

}  // namespace

// `box` and `polygon` are relative to the client area, or with `non_client` to the window's corner,
// as they were given. They are not converted, because the client area moves when the window's
// border changes.
struct RgnCapture::RgnItem {
    RgnItem(bool over_capture, bool non_client, uint32_t buttons)
        : over_capture(over_capture), non_client(non_client), buttons(buttons) {}

    void set_polygon(const POINT* points, int count) {
        is_polygon = true;
        box = {};
        polygon.Attach(CreatePolygonRgn(points, count));
        GetRgnBox(polygon, &box);
    }

    const bool over_capture, non_client;
    const uint32_t buttons;
    RECT box{};
    CGdiObject<HRGN> polygon;
    bool is_polygon = false, latched = false, disabled = false;
};

RgnCapture::RgnCapture() = default;
RgnCapture::~RgnCapture() = default;

RgnCapture::RgnItem* RgnCapture::find(uint32_t id) const {
    const auto found = regions_.find(id);
    return found == regions_.end() ? nullptr : found->second.get();
}

int RgnCapture::AddRgn(uint32_t id, const RECT& rect, int over_capture, int non_client,
                       uint32_t buttons) {
    if (IsExist(id)) return 0;
    regions_[id] = std::make_unique<RgnItem>(over_capture, non_client, buttons);
    return SetRgn(id, rect);
}

int RgnCapture::AddRgn(uint32_t id, const POINT* points, int count, int over_capture,
                       int non_client, uint32_t buttons) {
    if (!points || count <= 0 || !AddRgn(id, RECT{}, over_capture, non_client, buttons)) return 0;
    find(id)->set_polygon(points, count);
    return 1;
}

int RgnCapture::SetRgn(uint32_t id, const RECT& rect) {
    RgnItem* const region = find(id);
    if (!region || region->is_polygon) return 0;
    region->box = rect;
    return 1;
}

int RgnCapture::SetRgn(uint32_t id, const POINT* points, int count) {
    RgnItem* const region = find(id);
    if (!region || !region->is_polygon) return 0;
    region->set_polygon(points, count);
    return 1;
}

void RgnCapture::RemRgn(uint32_t id) { regions_.erase(id); }
void RgnCapture::RemAll() { regions_.clear(); }

int RgnCapture::GetRgn(uint32_t id, RECT& box) const {
    const RgnItem* const region = find(id);
    if (region) box = region->box;
    return region != nullptr;
}

int RgnCapture::IsExist(uint32_t id) const { return regions_.contains(id); }
int RgnCapture::GetRgnCount() const { return static_cast<int>(regions_.size()); }

void RgnCapture::SetPressed(uint32_t id, int latched) {
    if (RgnItem* const region = find(id)) region->latched = latched;
}

void RgnCapture::SetDisabled(uint32_t id, int disabled) {
    if (RgnItem* const region = find(id)) region->disabled = disabled;
}

int RgnCapture::IsPressed(uint32_t id, int latched) const {
    if (!latched) return is_current(id) && pressed_;
    const RgnItem* const region = find(id);
    return region && region->latched;
}

int RgnCapture::IsDisabled(uint32_t id) const {
    const RgnItem* const region = find(id ? id : current_);
    return region && region->disabled;
}

RgnState RgnCapture::GetState(uint32_t id) const {
    if (IsPressedHover(id)) return kRgnPressed;
    if (IsHover(id)) return kRgnHover;
    return IsPressed(id, 1) ? kRgnLatched : kRgnNormal;
}

void RgnCapture::StartCapture() {
    if (owner_ && capture_window() != owner_) set_capture_window(owner_);
    captured_ = true;
}

void RgnCapture::StopCapture() {
    forget_mouse();
    current_ = 0;
    captured_ = false;
    if (owner_ && capture_window() == owner_) set_capture_window(nullptr);
}

void RgnCapture::forget_mouse() { hover_ = pressed_ = pressed_hover_ = false; }

void RgnCapture::RedrawRgn(uint32_t id) const {
    const RgnItem* const region = find(id ? id : current_);
    if (!region) return;
    region->non_client ? RedrawNcRect(owner_, &region->box) : RedrawRect(owner_, &region->box);
}

NcMouseEvent RgnCapture::from_corner(const MouseEvent& event) const {
    return {event.keys, HTCLIENT, ClientToNonClient(owner_, event.point)};
}

bool RgnCapture::hits(const RgnItem& region, const NcMouseEvent& event) const {
    const POINT at =
        event.point - (region.non_client ? POINT{} : ClientToNonClient(owner_, POINT{}));
    if (event.button & kButtons & ~region.buttons) return false;
    return region.is_polygon ? PtInRegion(region.polygon, at.x, at.y) : contains(region.box, at);
}

uint32_t RgnCapture::first_hit(const NcMouseEvent& event, bool also_disabled) const {
    for (const auto& [id, region] : regions_) {
        if ((also_disabled || !region->disabled) && hits(*region, event)) return id;
    }
    return 0;
}

// Whether the owner itself is seen at that point: with the capture, it also gets mouse moves over
// windows that cover it.
bool RgnCapture::is_uncovered(POINT point) const {
    return !owner_ || window_from_point(NonClientToScreen(owner_, point)) == owner_;
}

int RgnCapture::OnRgnNcMousePress(const NcMouseEvent* event, int redraw) {
    const uint32_t hit = first_hit(*event, false), before = current_;
    if (!hit) {
        // Nothing is current from here on, so nothing may go on looking pressed or hold the mouse.
        redraw&& captured_ ? StopCapture() : forget_mouse();
        current_ = 0;
    } else {
        current_ = hit;
        hover_ = pressed_ = pressed_hover_ = true;
        if (redraw) StartCapture();
    }
    if (redraw && before && before != hit) RedrawRgn(before);
    if (redraw && hit) RedrawRgn(hit);
    return hit != 0;
}

int RgnCapture::OnRgnNcMouseMove(const NcMouseEvent* event, int redraw) {
    const uint32_t before = current_;
    bool taken, changed;
    if (pressed_) {
        const RgnItem* const region = find(current_);
        const bool over = region && (region->over_capture ||
                                     (hits(*region, *event) && is_uncovered(event->point)));
        taken = region != nullptr;
        changed = std::exchange(pressed_hover_, over) != over || (over && region->over_capture);
    } else {
        const uint32_t hit = first_hit(*event, true);
        taken = hit && is_uncovered(event->point);
        changed = std::exchange(hover_, taken) != taken || (taken && hit != current_);
        if (taken) current_ = hit;
    }
    if (!redraw) return taken;
    // The owner needs the capture to hear of the move that leaves the region.
    if (taken) {
        StartCapture();
    } else if (captured_) {
        StopCapture();
    }
    if (changed && before && before != current_) RedrawRgn(before);
    if (changed) RedrawRgn(current_);
    return taken;
}

int RgnCapture::OnRgnNcMouseRelease(const NcMouseEvent* event, int* clicked, int redraw) {
    const uint32_t before = current_;
    const RgnItem* const region = find(before);
    if (clicked) *clicked = pressed_hover_ && region && hits(*region, *event);
    forget_mouse();
    if (before && redraw) {
        StopCapture();
        RedrawRgn(before);
    }
    return before != 0;
}

int RgnCapture::OnRgnNcMouseDblClk(const NcMouseEvent* event, int redraw) {
    const uint32_t hit = first_hit(*event, false);
    if (!current_) current_ = hit;
    hover_ = pressed_ = pressed_hover_ = hit != 0;
    if (hit && redraw) {
        StartCapture();  // otherwise a release elsewhere would leave the region pressed
        RedrawRgn(current_);
    }
    return hit != 0;
}

int RgnCapture::OnRgnMousePress(const MouseEvent* event, int redraw) {
    const NcMouseEvent converted = from_corner(*event);
    return OnRgnNcMousePress(&converted, redraw);
}

int RgnCapture::OnRgnMouseMove(const MouseEvent* event, int redraw) {
    const NcMouseEvent converted = from_corner(*event);
    return OnRgnNcMouseMove(&converted, redraw);
}

int RgnCapture::OnRgnMouseDblClk(const MouseEvent* event, int redraw) {
    const NcMouseEvent converted = from_corner(*event);
    return OnRgnNcMouseDblClk(&converted, redraw);
}

int RgnCapture::OnRgnMouseRelease(const MouseEvent* event, int* clicked, int redraw) {
    const NcMouseEvent converted = from_corner(*event);
    return OnRgnNcMouseRelease(&converted, clicked, redraw);
}

int RgnCapture::OnRgnCaptureChanged(const CaptureChangedEvent* event, int redraw) {
    // When no window gains the capture, captured_ tells whether it was taken away: StopCapture
    // clears captured_ before it gives the capture up itself.
    const bool lost = event->gains ? event->gains->m_hWnd != owner_ : captured_;
    if (!owner_ || !lost) return 0;
    forget_mouse();
    captured_ = false;
    if (redraw) RedrawRgn(current_);
    return 1;
}

void RgnCapture::OnRgnCancelMode(const CancelModeEvent*, int redraw) {
    const uint32_t before = current_;
    StopCapture();
    if (redraw) RedrawRgn(before);
}

}  // namespace zn
