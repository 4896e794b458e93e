// The picture of the drives: where each cell lies, how it looks and what it says.
#include <algorithm>
#include <span>

#include "gui/controls/storage/drive_allocation.h"
#include "gui/engine/vocabulary/drawing_ids.h"
#include "platform/text/format.h"

namespace zn {
namespace {

using platform::format;

constexpr uint32_t kLocalDrive = 3, kNetworkDrive = 4;

int rounded(double value) { return static_cast<int>(value + 0.5); }

std::u16string drive_text(uint32_t letter, uint32_t kind, uint64_t total) {
    if (kind != kLocalDrive && kind != kNetworkDrive) return drive_size_text(total);
    return format(u"%s %c Drive\n%s", kind == kLocalDrive ? u"Local" : u"Network",
                  static_cast<char16_t>(letter), total ? drive_size_text(total) : u"No folder");
}

// Keeps the bar within `width` after narrow cells were widened: the widest cell gives up the room,
// as long as it keeps the width `least`.
void fit_into(std::span<DriveAllocation::Cell> bar, int width, int least) {
    const auto width_of = [](const auto& cell) { return cell.rect.right - cell.rect.left; };
    const auto widest = std::ranges::max_element(bar, {}, width_of);
    const int excess = std::min(bar.back().rect.right - width, width_of(*widest) - least);
    for (auto cell = widest; excess > 0 && cell != bar.end(); ++cell) {
        if (cell != widest) cell->rect.left -= excess;
        cell->rect.right -= excess;
    }
}

}  // namespace

std::u16string drive_size_text(uint64_t bytes) {
    constexpr const char16_t* kUnits[] = {u"Bytes", u"KB", u"MB", u"GB", u"TB", u"HB"};
    double size = static_cast<double>(bytes);
    size_t unit = 0;
    for (; size >= 1024 && unit + 1 < std::size(kUnits); ++unit) size /= 1024;
    return format(u"%.2f %s", size, kUnits[unit]);
}

// The cell of an entry. Its place, and the size at the end of its text, are left to add_row().
DriveAllocation::Cell DriveAllocation::entry_cell(uint32_t drive, int entry) const {
    const Entry& shown = *find(drive, entry);
    const bool selected = IsSelItem(drive, entry);
    const auto cell = [&](uint32_t look, const char16_t* size_label) {
        const std::u16string name = shown.system ? u"System" : shown.text;
        return Cell{
            drive,
            entry,
            {},
            look,
            (name.empty() ? u"" : name + u"\n") + (mode_ == kInformation ? u"Used: " : size_label)};
    };
    if (shown.system) return cell(selected ? IDDRI_DBA_SYSITEM_SEL : IDDRI_DBA_SYSITEM, u"Size: ");
    if (shown.released && IsRelItem(drive, entry))
        return cell(IDDRI_DBA_RELEASEITEM, u"Given up: ");
    if (shown.released && !selected) return cell(IDDRI_DBA_RELALLOCITEM, u"Free: ");
    return cell(selected ? IDDRI_DBA_ALLOCITEM_SEL : IDDRI_DBA_ALLOCITEM, u"Size: ");
}

void DriveAllocation::add_row(uint32_t letter, int top, double scale, int width,
                              std::vector<Cell>& cells) const {
    const Drive& drive = drive_of(letter);
    const bool informs = mode_ == kInformation;
    const uint64_t free = informs ? drive.total - std::min(drive.used, drive.total) : drive.free;
    const int free_width =
        free ? std::max(rounded(std::min(free, drive.total) * scale), least_free_) : 0;
    const int entry_room = rounded(drive.total * scale) - free_width;
    uint64_t allocated = 0;
    GetAllocSize(letter, allocated);

    const size_t first_bar = cells.size() + 1;
    int left = 0;
    const auto add = [&](Cell cell, int cell_width) {
        cell.rect = {left, top, left + cell_width, top + row_height_};
        left += cell_width;
        cells.push_back(std::move(cell));
    };
    add({letter, kDriveCell, {}, IDDRI_DBA_DRIVE, drive_text(letter, drive.kind, drive.total)},
        drive_width_);
    for (int entry = 0; entry < count_of(drive.entries); ++entry) {
        const uint64_t size = drive.entries[entry].size;
        const double share = allocated ? static_cast<double>(size) / allocated : 0;
        Cell cell = entry_cell(letter, entry);
        cell.text += drive_size_text(informs ? static_cast<uint64_t>(drive.used * share) : size);
        // A dead disk has size 0. Its cell gets the least width, so that the user can still give
        // the disk up.
        add(std::move(cell), std::max(rounded(share * entry_room), least_entry_));
    }
    if (informs && drive.entries.empty() && drive.used) {
        add({letter, kDriveCell, {}, IDDRI_DBA_SYSITEM, u"Used: " + drive_size_text(drive.used)},
            std::max(entry_room, least_entry_));
    }
    add({letter,
         kFreeCell,
         {},
         IsSelItem(letter, kFreeCell) ? IDDRI_DBA_FREEITEM_SEL : IDDRI_DBA_FREEITEM,
         u"Free: " + drive_size_text(free)},
        free_width);
    fit_into(std::span(cells).subspan(first_bar), width, std::max(least_entry_, least_free_));
}

std::vector<DriveAllocation::Cell> DriveAllocation::cells(int width) const {
    uint64_t largest = 0;
    for (const auto& [letter, drive] : drives_) largest = std::max(largest, drive.total);
    const double scale =
        largest ? std::max(width - drive_width_, 0) / static_cast<double>(largest) : 0;
    std::vector<Cell> all;
    int top = 0;
    for (const auto& [letter, drive] : drives_) {
        add_row(letter, top, scale, width, all);
        top += row_height_;
    }
    return all;
}

}  // namespace zn
