/*
 * Connects the drives and entries of DriveAllocation with the chart's cells, the scrolling and the
 * mouse. Painting, hit tests, GetItemRect() and Describe() all take their cells from
 * shown_cells(), so they agree on where things are. A press goes to DriveAllocation::press(),
 * whose changes come back through on_change() and whose reports come back through tell().
 */
#include "gui/controls/storage/db_alloc_ctrl.h"

#include <algorithm>

namespace zn {
namespace {

constexpr int kTextInset = 4;

}  // namespace

// Gives the free cell the same minimum width as an entry's cell. A recorder's drives are nearly
// full, and the text with the free size must still be readable.
DbAllocCtrl::DbAllocCtrl() : ChartCtrl(kCtrlDbAlloc, u"DbAllocCtrl") {
    SetMinFreeItem(GetMinAllocItem());
}

void DbAllocCtrl::OnRelease(ReleaseEvent* event) {
    // Comes before the base's release, because each removal still notifies the parent and calls
    // on_change().
    RemAllDrive();
    ChartCtrl::OnRelease(event);
}

void DbAllocCtrl::on_change() {
    // Comes before the repaint, because fewer drives may force the scroll position back.
    content_changed();
    repaint();
}

void DbAllocCtrl::tell(int32_t code, uint32_t drive, int entry) {
    // The record lives only during this call, so a receiver must copy what it wants to keep. The
    // data is 0 for a cell that is no entry.
    tagNMDbAlloc record{{nullptr, 0, code}, drive, entry, GetItemData(drive, entry)};
    SendNotify(&record.hdr);
}

std::vector<DbAllocCtrl::Cell> DbAllocCtrl::shown_cells() const {
    std::vector<Cell> all = cells(client().right);
    // The chart lays out cells in the content's coordinates. Scrolled by 30, a cell at top 100 is
    // at 70 in the client area.
    for (Cell& cell : all) cell.rect = moved(cell.rect, {0, -scrolled()});
    return all;
}

int DbAllocCtrl::GetItemRect(uint32_t drive, int entry, RECT& rect) const {
    for (const Cell& cell : shown_cells()) {
        // Without a match, the caller's rectangle stays untouched.
        if (cell.drive == drive && cell.entry == entry) return rect = cell.rect, 1;
    }
    return 0;
}

int DbAllocCtrl::HitTest(POINT point, uint32_t& drive, int& entry, int& released) const {
    for (const Cell& cell : shown_cells()) {
        if (!contains(cell.rect, point)) continue;
        drive = cell.drive;
        entry = cell.entry;
        released = IsDbReleased(drive, entry);
        return 1;
    }
    return 0;
}

int DbAllocCtrl::OnMousePress(MouseEvent* event) {
    SetFocus();
    uint32_t drive = 0;
    int entry = 0, released = 0;
    // A drive's own cell cannot be chosen, but the free cell can. The control takes the focus in
    // either case.
    if (!editable_ || !HitTest(event->point, drive, entry, released) || entry == kDriveCell)
        return 0;
    // Any press without the left button counts as a step back.
    press(drive, entry, event->keys & MK_LBUTTON);
    return 1;
}

// Scrolls by one row a notch, because the rows are high.
int DbAllocCtrl::OnMouseWheel(MouseWheelEvent* event) {
    if (content_height() <= view_height()) return 0;
    scroll_to(scrolled() - event->delta * GetItemHeight() / WHEEL_DELTA);
    return 1;
}

void DbAllocCtrl::paint(HDC dc, const Drawing& drawing) {
    for (const Cell& cell : shown_cells()) {
        drawing.Draw(cell.look, dc, cell.rect);
        draw_text(dc, cell.text, inflated(cell.rect, -kTextInset, 0), IDDRI_DBA_DRIVE_TCOLOR, 0,
                  DT_CENTER | DT_VCENTER | kStringBlock);
    }
}

std::u16string DbAllocCtrl::Describe() const {
    std::u16string text;
    for (Cell& cell : shown_cells()) {
        if (is_empty(cell.rect)) continue;
        // Changes a copy of the cell, so the painted text keeps its line breaks.
        std::replace(cell.text.begin(), cell.text.end(), u'\n', u' ');
        // A cell at the left edge is the first of its row and so begins a new line.
        if (!text.empty()) text += cell.rect.left == 0 ? u"\n" : u" | ";
        text += (IsSelItem(cell.drive, cell.entry) ? u"*" : u"") + cell.text;
    }
    return text;
}

}  // namespace zn
