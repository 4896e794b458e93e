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
    // Without it only an outline follows the mouse, and the panels move at the end of the drag.
    void SetTrackingContent(int on) { tracking_content_ = on; }
    void SetOffset(const RECT& offset) { rules_.SetOffset(offset); }
    const RECT& GetOffset() const { return rules_.GetOffset(); }
    SIZE GetMinSize() const;  // of the client area

    // A dock, a split in a slot of a dock or split, and a slot in a split. Each answers its index,
    // or -1. A dock without a maximum has no room.
    int Docking(uint32_t panel, uint32_t side, const SzRule& size, int draggable, SIZE min,
                SIZE max);
    int InnerDocking(int item, int slot, int horizontal_bars);
    int InnerDocking(int split, uint32_t panel, const SzRule& size, int draggable, SIZE min,
                     SIZE max);

    Panel* GetWorkspace() const;
    // The others take the room of one that is hidden or closed.
    void ShowPanel(ControlId panel, int show);
    void ClosePanel(ControlId panel, int remove);
    // Two panels change places. 0 for the workspace, and for one that is not docked.
    int ChangePanel(ControlId one, ControlId other);
    // A panel from the frame's factory takes the place of one that is then destroyed, or hidden.
    int ChangeDocking(ControlId old_panel, ControlId new_panel, int destroy);

    // 0 when the file was not written; and, with the layout as it was, when it holds none.
    int SaveState(ProfileXml* profile) const;
    int LoadState(const ProfileXml* profile);

    int IsTracking() const { return drag_.has_value(); }
    int OnMousePress(const MouseEvent* event);
    int OnMouseMove(const MouseEvent* event);
    int OnMouseRelease(const MouseEvent* event);
    int OnCursor(const CursorEvent* event);
    void OnCancelMode();  // also when the capture is lost

 private:
    struct Drag {
        SlotPlace place;
        int grip;    // from the bar's near edge to the pointer
        int length;  // that the slot is to have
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
