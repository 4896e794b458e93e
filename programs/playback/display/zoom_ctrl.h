// The base of the two picture controls, PlbDispCtrl on the playback page and QryDispCtrl on the
// search page. The frame's display draws into the one whose page is shown. There, the zoom tools
// enlarge a picture that is shown alone.
#pragma once

#include <array>
#include <optional>

#include "gui/controls/signs/picture.h"
#include "programs/playback/display/zoom.h"

namespace zn {

class MdDisp;

class ZoomCtrl : public Picture {
 public:
    void FitToControl();
    void EnlargeStep();

    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    void OnDraw(DrawEvent* event) override;
    void OnMove(MoveEvent* event) override;
    void OnSize(SizeEvent* event) override;
    void onIdleUpdUI() override;
    int OnMousePress(MouseEvent* event) override;
    int OnMouseMove(MouseEvent* event) override;
    int OnMouseRelease(MouseEvent* event) override;
    int OnMouseDblClk(MouseEvent* event) override;  // with a zoom tool, does the same as a press
    int OnCursor(CursorEvent* event) override;

 protected:
    virtual bool has_display() const = 0;  // whether the display draws into this control now
    virtual int zoomed_position() const = 0;

    virtual void ZoomIn(POINT at);
    virtual void ZoomOut(POINT at);

    static MdDisp& display();
    Zoom::Scene scene() const;  // a picture of unknown size counts as 427 x 240
    void apply();               // hands zoom_ to the display

    Zoom zoom_;

 private:
    bool use_tool(const MouseEvent& event);
    bool drag(const MouseEvent& event);

    std::array<HCURSOR, 3> cursors_{};   // of the tools
    std::optional<POINT> dragged_from_;  // after a press of the move tool on the picture
};

}  // namespace zn
