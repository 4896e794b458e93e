/*
 * Changes the docks of a frame by call or by mouse and brings its child windows into line. The
 * layout itself belongs to the rule set, so a change made here is what the next recalculation
 * places. Docking() and InnerDocking() merely record slots, while the methods that show, close,
 * exchange or load panels finish with lay_out(). A drag starts in OnMousePress(), is followed in
 * OnMouseMove() and finishes in end_drag(), with its state in drag_.
 */
#include "gui/engine/docking/dock_split.h"

#include <utility>

#include "gui/engine/docking/axis.h"
#include "gui/engine/docking/dock_file.h"
#include "gui/engine/panels/panel.h"
#include "platform/desktop/classes/window_dc.h"

namespace zn {

// The docks know nothing of the margins around them, so the offset is added on both axes.
SIZE DockSplit::GetMinSize() const {
    const SIZE least = docks().GetMinSize();
    const RECT& offset = GetOffset();
    return {least.cx + offset.left + offset.right, least.cy + offset.top + offset.bottom};
}

int DockSplit::Docking(uint32_t panel, uint32_t side, const SzRule& size, int draggable, SIZE min,
                       SIZE max) {
    return docks().AddDock(side, split_size_, {panel, size, draggable != 0, min, max});
}

int DockSplit::InnerDocking(int item, int slot, int horizontal_bars) {
    return docks().AddSplit({item, slot}, horizontal_bars, split_size_);
}

int DockSplit::InnerDocking(int split, uint32_t panel, const SzRule& size, int draggable, SIZE min,
                            SIZE max) {
    return docks().AddSlot(split, {panel, size, draggable != 0, min, max});
}

Panel* DockSplit::GetWorkspace() const {
    const SlotPlace place = docks().Workspace();
    return place ? frame_.GetCtrl<Panel>(docks().at(place).panel) : nullptr;
}

// The 0 skips Normalise(), so a caller that needs it must call it first, as LoadState() does.
void DockSplit::lay_out() {
    rules_.RecalcLayout(0);
    show_docked_panels();
    frame_.Redraw();
}

void DockSplit::show_docked_panels() {
    for (const uint32_t id : docks().Panels()) {
        CWnd* const panel = frame_.GetWndItem(id);
        const SlotPlace place = docks().Find(id);
        if (panel && place) panel->ShowWindow(docks().at(place).hidden ? SW_HIDE : SW_SHOW);
    }
}

void DockSplit::ShowPanel(ControlId panel, int show) {
    const SlotPlace place = docks().Find(panel.number());
    if (!place) return;
    // The drag refers to a slot whose bar may be about to disappear. Cancelling changes no items,
    // so `place` stays valid.
    end_drag(false);
    docks().Show(place, show);
    lay_out();
}

void DockSplit::ClosePanel(ControlId panel, int remove) {
    const SlotPlace place = docks().Find(panel.number());
    if (!place || !remove) return ShowPanel(panel, 0);
    end_drag(false);
    // Windows are destroyed by comparing the panels before and after, so that each panel that left
    // the layout loses its window, whichever slots Remove() took away.
    const std::vector<uint32_t> before = docks().Panels();
    docks().Remove(place);
    for (const uint32_t id : before) {
        if (!docks().Find(id)) frame_.RemWnd(id, 1);
    }
    lay_out();
}

int DockSplit::ChangePanel(ControlId one, ControlId other) {
    const SlotPlace a = docks().Find(one.number()), b = docks().Find(other.number());
    const int workspace = docks().Workspace().item;
    if (!a || !b || a.item == workspace || b.item == workspace) return 0;
    // Only the panel and its hidden state move. Size, limits and draggability stay with the slot.
    std::swap(docks().at(a).panel, docks().at(b).panel);
    std::swap(docks().at(a).hidden, docks().at(b).hidden);
    lay_out();
    return 1;
}

int DockSplit::ChangeDocking(ControlId old_panel, ControlId new_panel, int destroy) {
    if (!docks().Find(old_panel.number()) || docks().Find(new_panel.number())) return 0;
    // The panel exists already when an earlier change has hidden it.
    Panel* panel = frame_.GetCtrl<Panel>(new_panel);
    if (!panel) panel = add_child_panel(frame_, new_panel);
    // Looked up after the panel has been made, so that no index from before its creation is used.
    const SlotPlace place = docks().Find(old_panel.number());
    if (!panel || !place) return 0;

    panel->SetNotifyWnd(frame_.hwnd());
    docks().at(place).panel = new_panel.number();
    // The old panel is no longer docked, so show_docked_panels() does not reach it and it must be
    // hidden here.
    if (CWnd* const old = frame_.GetWndItem(old_panel)) old->ShowWindow(SW_HIDE);
    if (destroy) frame_.RemWnd(old_panel, 1);
    lay_out();
    return 1;
}

int DockSplit::SaveState(ProfileXml* profile) const {
    return profile && write_docks(*profile, {docks(), GetOffset(), split_size_});
}

int DockSplit::LoadState(const ProfileXml* profile) {
    const std::optional<StoredDocks> stored = profile ? read_docks(*profile) : std::nullopt;
    if (!stored) return 0;
    // Refuses a stored layout that names a panel we lack: it would leave a hole.
    for (const uint32_t id : stored->layout.Panels()) {
        if (!frame_.IsExistWnd(id)) return 0;
    }
    end_drag(false);
    // Hides panels that the stored layout does not name. This has to happen before the docks are
    // replaced, while their old list is still there.
    for (const uint32_t id : docks().Panels()) {
        CWnd* const panel = frame_.GetWndItem(id);
        if (panel && !stored->layout.Find(id)) panel->ShowWindow(SW_HIDE);
    }
    docks() = stored->layout;
    docks().Normalise();
    SetOffset(stored->offset);
    split_size_ = stored->split_size;
    lay_out();
    return 1;
}

int DockSplit::OnCursor(const CursorEvent*) {
    // Bars are kept in client coordinates, so the cursor's screen position is converted first.
    const SlotPlace place =
        docks().DraggableBarAt(screen_to_client(frame_.hwnd(), cursor_position()));
    if (!place) return 0;
    set_cursor(LoadCursor(docks().items()[place.item].stacked ? IDC_SIZENS : IDC_SIZEWE));
    return 1;
}

int DockSplit::OnMousePress(const MouseEvent* event) {
    const SlotPlace place = docks().DraggableBarAt(event->point);
    if (drag_ || !place || !(event->keys & MK_LBUTTON)) return 0;
    frame_.StartCapture();
    // Must come before the slot is measured: a dock that lent some of its width gets its present
    // length as its real size, and the drag starts from there.
    docks().ApplySplitOffsets();
    const Axis axis = axis_of(docks().items()[place.item]);
    const DockSlot& slot = docks().at(place);
    // The grip keeps the bar from jumping to the pointer. With a bar at 200 pressed at 202 the
    // grip is 2, and a pointer at 232 puts the bar at 230.
    drag_ = {place, axis.of(event->point) - axis.begin(slot.bar), axis.length(slot.rect), {}};
    // Handles the press as a first move, so the outline, if one is used, appears at once.
    return OnMouseMove(event);
}

int DockSplit::OnMouseMove(const MouseEvent* event) {
    if (!drag_ || !(event->keys & MK_LBUTTON)) return 0;
    const SlotPlace place = drag_->place;
    const int pointer = axis_of(docks().items()[place.item]).of(event->point);
    drag_->length = docks().LengthForBar(place, pointer - drag_->grip);
    if (tracking_content_) {
        docks().SetSize(place, drag_->length);
        lay_out();
    } else {
        move_outline(client_to_screen(frame_.hwnd(), docks().BarForLength(place, drag_->length)));
    }
    return 1;
}

int DockSplit::OnMouseRelease(const MouseEvent*) {
    if (!drag_) return 0;
    end_drag(true);
    return 1;
}

void DockSplit::OnCancelMode() { end_drag(false); }

// Draws the outline on the screen, because it runs over the panels.
void DockSplit::move_outline(std::optional<RECT> to) {
    constexpr SIZE kThickness{4, 4};
    const std::optional<RECT> from = std::exchange(drag_->outline, to);
    if (!from && !to) return;
    // An empty rectangle draws nothing new and just erases the previous outline.
    const RECT rect = to.value_or(RECT{});
    CClientDC(nullptr).DrawDragRect(&rect, kThickness, from ? &*from : nullptr, kThickness);
}

void DockSplit::end_drag(bool apply) {
    if (!drag_) return;
    move_outline(std::nullopt);
    // drag_ is emptied before the capture is released, because losing the capture calls
    // OnCancelMode(), which enters this method again and must find nothing to do.
    const Drag drag = *std::exchange(drag_, std::nullopt);
    if (capture_window() == frame_.hwnd()) frame_.StopCapture();
    // With tracking on, the sizes were set during the moves, so nothing is left to apply.
    if (!apply || tracking_content_) return;
    docks().SetSize(drag.place, drag.length);
    lay_out();
}

}  // namespace zn
