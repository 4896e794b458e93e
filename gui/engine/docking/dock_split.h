// The docks of a frame with their windows: shows, hides and exchanges panels, lets the user drag
// the bars between them, and keeps the whole layout in a settings file.
#pragma once

#include <optional>

#include "gui/engine/core/events.h"
#include "gui/engine/docking/dock_rule.h"

namespace zn {

class Panel;
class ProfileXml;
class SkinEngine;

class DockSplit {
 public:
    DockSplit(SkinEngine& frame, RszDockRule& rules) : frame_(frame), rules_(rules) {}

    void SetSplitSize(int thickness) { split_size_ = thickness; }  // of bars that are made later
    // When off, only an outline follows the mouse, and the panels move at the end of the drag.
    void SetTrackingContent(int on) { tracking_content_ = on; }
    void SetOffset(const RECT& offset) { rules_.SetOffset(offset); }
    const RECT& GetOffset() const { return rules_.GetOffset(); }
    SIZE GetMinSize() const;  // of the client area

    // The first function makes a dock, the second a split in a slot of a dock or of another split,
    // and the third a slot in a split. Each returns the index of what it has made, or -1. The panel
    // of a dock whose maximum is 0 gets no room.
    int Docking(uint32_t panel, uint32_t side, const SzRule& size, int draggable, SIZE min,
                SIZE max);
    int InnerDocking(int item, int slot, int horizontal_bars);
    int InnerDocking(int split, uint32_t panel, const SzRule& size, int draggable, SIZE min,
                     SIZE max);

    Panel* GetWorkspace() const;
    // The other panels take the room of a panel that is hidden or closed.
    void ShowPanel(ControlId panel, int show);
    void ClosePanel(ControlId panel, int remove);
    // Two panels change places. Returns 0 when one of them is the workspace or is not docked.
    int ChangePanel(ControlId one, ControlId other);
    // Puts a panel from the frame's factory in the place of an old one, which is then destroyed or
    // hidden.
    int ChangeDocking(ControlId old_panel, ControlId new_panel, int destroy);

    // SaveState answers 0 when the file was not written. LoadState answers 0, and keeps the layout,
    // when the file holds none that fits this frame.
    int SaveState(ProfileXml* profile) const;
    int LoadState(const ProfileXml* profile);

    int IsTracking() const { return drag_.has_value(); }
    int OnMousePress(const MouseEvent* event);
    int OnMouseMove(const MouseEvent* event);
    int OnMouseRelease(const MouseEvent* event);
    int OnCursor(const CursorEvent* event);
    void OnCancelMode();  // also called when the capture is lost

 private:
    struct Drag {
        SlotPlace place;
        int grip;    // from the bar's near edge to the pointer
        int length;  // the new length of the slot
        std::optional<RECT> outline;
    };

    DockLayout& docks() const { return rules_.docks(); }
    void lay_out();
    void show_docked_panels();
    void move_outline(std::optional<RECT> to);
    void end_drag(bool apply);

    SkinEngine& frame_;
    RszDockRule& rules_;
    int split_size_ = 4;
    bool tracking_content_ = true;
    std::optional<Drag> drag_;
};

}  // namespace zn
