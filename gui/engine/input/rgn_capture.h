// Parts of a self-drawn window that behave like buttons. The set follows the mouse over them, holds
// the capture meanwhile, has those repainted whose look changed, and tells a completed click.
//
// The owner hands its events on, acts itself when the answer is 0, and asks for states when it
// paints. Where regions overlap the lowest id wins. The id 0 stands for the current region in
// IsHover, IsPressedHover, IsDisabled and RedrawRgn, and in IsPressed without `latched`.
#pragma once

#include <map>

#include "gui/engine/core/events.h"

namespace zn {

enum RgnState : uint32_t { kRgnNormal, kRgnLatched, kRgnPressed, kRgnHover };

class RgnCapture {
 public:
    RgnCapture();
    ~RgnCapture();

    // Without an owner, no capture is taken and nothing is repainted.
    void SetOwner(const CWnd* owner) { owner_ = CWnd::handle_of(owner); }

    // The region is in client coordinates, or with `non_client` relative to the window's corner.
    // With `over_capture` a pressed region looks pressed wherever the mouse goes. `buttons` are the
    // MK_ flags that may press it. 0 when the id is in use.
    int AddRgn(uint32_t id, const RECT& rect, int over_capture = 0, int non_client = 0,
               uint32_t buttons = MK_LBUTTON);
    int AddRgn(uint32_t id, const POINT* points, int count, int over_capture = 0,
               int non_client = 0, uint32_t buttons = MK_LBUTTON);
    // 0 for an unknown id, and when a rectangle is given for a polygon or the reverse.
    int SetRgn(uint32_t id, const RECT& rect);
    int SetRgn(uint32_t id, const POINT* points, int count);
    void RemRgn(uint32_t id);
    void RemAll();

    // The box around a region, in the coordinates in which the region was given.
    int GetRgn(uint32_t id, RECT& box) const;
    int IsExist(uint32_t id) const;
    int GetRgnCount() const;

    void SetPressed(uint32_t id, int latched);    // looks latched while the mouse is elsewhere
    void SetDisabled(uint32_t id, int disabled);  // can still look hovered

    uint32_t GetRgnId() const { return current_; }  // pressed or under the mouse; 0: none
    int IsCaptured() const { return captured_; }
    int IsHover(uint32_t id) const { return is_current(id) && hover_; }
    int IsPressedHover(uint32_t id) const { return is_current(id) && pressed_hover_; }
    // With `latched`, whether the region is latched; otherwise whether the mouse button that
    // pressed it is still held.
    int IsPressed(uint32_t id, int latched) const;
    int IsDisabled(uint32_t id) const;
    RgnState GetState(uint32_t id) const;

    void StartCapture();
    void StopCapture();  // also forgets where the mouse is
    void RedrawRgn(uint32_t id) const;

    // Without `redraw` only the states change: no capture is taken or released, nothing repainted.
    // Only OnRgnCancelMode releases the capture in any case.
    int OnRgnMousePress(const MouseEvent* event, int redraw = 1);
    int OnRgnMouseMove(const MouseEvent* event, int redraw = 1);
    int OnRgnMouseDblClk(const MouseEvent* event, int redraw = 1);
    // Call GetRgnId before this, to know which region was clicked. 1 when there was a current
    // region.
    int OnRgnMouseRelease(const MouseEvent* event, int* clicked, int redraw = 1);
    int OnRgnNcMousePress(const NcMouseEvent* event, int redraw = 1);
    int OnRgnNcMouseMove(const NcMouseEvent* event, int redraw = 1);
    int OnRgnNcMouseDblClk(const NcMouseEvent* event, int redraw = 1);
    int OnRgnNcMouseRelease(const NcMouseEvent* event, int* clicked, int redraw = 1);
    int OnRgnCaptureChanged(const CaptureChangedEvent* event, int redraw = 1);
    void OnRgnCancelMode(const CancelModeEvent* event, int redraw = 1);

 private:
    struct RgnItem;

    bool is_current(uint32_t id) const { return id == 0 || id == current_; }
    RgnItem* find(uint32_t id) const;
    NcMouseEvent from_corner(const MouseEvent& event) const;
    bool hits(const RgnItem& region, const NcMouseEvent& event) const;
    uint32_t first_hit(const NcMouseEvent& event, bool also_disabled) const;
    bool is_uncovered(POINT point) const;
    void forget_mouse();

    std::map<uint32_t, std::unique_ptr<RgnItem>> regions_;
    HWND owner_ = nullptr;
    uint32_t current_ = 0;
    bool captured_ = false, hover_ = false, pressed_ = false, pressed_hover_ = false;
};

}  // namespace zn
