/*
 * Holds the drives with their entries, and three lists of pairs that refer to them: selected,
 * marked and formatted. The first two name an entry by its index, so erasing one must go through
 * erase_entry(), which corrects them. Most changes run through edit(), which refuses what does not
 * exist and then calls on_change(). Events go out through tell(): a removal is reported while the
 * drive or entry can still be read, an addition once it is there.
 */
#include "gui/controls/storage/drive_allocation.h"

#include <algorithm>
#include <tuple>

namespace zn {

const DriveAllocation::Drive& DriveAllocation::drive_of(uint32_t drive) const {
    // Stands in for an unknown drive, so that the getters need no check of their own and find no
    // entries.
    static const Drive none;
    const auto found = drives_.find(drive);
    return found == drives_.end() ? none : found->second;
}

// Null when there is no such entry. The pointer goes stale once entries are added to the drive or
// erased from it.
const DriveAllocation::Entry* DriveAllocation::find(uint32_t drive, int entry) const {
    return element_at(drive_of(drive).entries, entry);
}

template <class Edit>
int DriveAllocation::edit(uint32_t drive, Edit how) {
    // Needed before the next line, where the index operator would create a missing drive.
    if (!IsExistDrive(drive)) return 0;
    how(drives_[drive]);
    on_change();
    return 1;
}

template <class Edit>
int DriveAllocation::edit(uint32_t drive, int entry, Edit how) {
    // Checks the entry first, because the index into the vector is not checked.
    return find(drive, entry) && edit(drive, [&](Drive& d) { how(d.entries[entry]); });
}

// ---- Drives

int DriveAllocation::AddDrive(uint32_t drive, uint32_t kind, uint64_t total, int file_system) {
    return AddDrive(drive, kind, total, 0, file_system);
}

int DriveAllocation::AddDrive(uint32_t drive, uint32_t kind, uint64_t total, uint64_t used,
                              int file_system) {
    if (IsExistDrive(drive)) return 0;
    // The used size is cut to the total: 600 on a drive of 500 becomes 500. It does not lessen the
    // free size, which starts as the total.
    drives_[drive] = {kind, file_system, total, total, std::min(used, total)};
    tell(kDriveAdded, drive, kDriveCell);
    on_change();
    return 1;
}

int DriveAllocation::RemDrive(uint32_t drive) {
    // Fails only for an unknown drive; one without entries is removed as well.
    if (!RemAllDriveAlloc(drive)) return 0;
    tell(kRemoved, drive, kDriveCell);
    drives_.erase(drive);
    // The entries' own pairs went with erase_entry(). This drops the rest, such as a pair for the
    // free cell and those in the list of formatted drives.
    for (List* list : {&selected_, &marked_, &formatted_})
        std::erase_if(*list, [&](const Pair& pair) { return pair.first == drive; });
    on_change();
    return 1;
}

void DriveAllocation::RemAllDrive() {
    while (!drives_.empty()) RemDrive(drives_.begin()->first);
}

// An index holds only until a drive is added or removed. Outside the range the answer is 0, while
// DriveToIndex() answers -1 for an unknown drive.
uint32_t DriveAllocation::IndexToDrive(int index) const {
    return index >= 0 && index < GetDriveCount() ? std::next(drives_.begin(), index)->first : 0;
}

int DriveAllocation::DriveToIndex(uint32_t drive) const {
    return IsExistDrive(drive) ? std::distance(drives_.begin(), drives_.find(drive)) : -1;
}

uint32_t DriveAllocation::GetDriveTypeW(uint32_t drive) const { return drive_of(drive).kind; }
std::u16string DriveAllocation::GetVolume(uint32_t drive) const { return drive_of(drive).volume; }

int DriveAllocation::SetVolume(uint32_t drive, const char16_t* label) {
    return label && edit(drive, [&](Drive& d) { d.volume = label; });
}

int DriveAllocation::GetFileSystem(uint32_t drive, int& file_system) const {
    // Written even for an unknown drive, so a caller must go by the answer. The getters of the
    // drive's sizes below do the same.
    file_system = drive_of(drive).file_system;
    return IsExistDrive(drive);
}

int DriveAllocation::SetFileSystem(uint32_t drive, int file_system) {
    return edit(drive, [&](Drive& d) { d.file_system = file_system; });
}

int DriveAllocation::GetTotalSize(uint32_t drive, uint64_t& size) const {
    size = drive_of(drive).total;
    return IsExistDrive(drive);
}

int DriveAllocation::SetTotalSize(uint32_t drive, uint64_t size) {
    // Leaves the free size and the entries as they are.
    return edit(drive, [&](Drive& d) { d.total = size; });
}

int DriveAllocation::GetFreeSize(uint32_t drive, uint64_t& size) const {
    size = drive_of(drive).free;
    return IsExistDrive(drive);
}

int DriveAllocation::SetFreeSize(uint32_t drive, uint64_t size) {
    return edit(drive, [&](Drive& d) { d.free = size; });
}

int DriveAllocation::GetAllocSize(uint32_t drive, uint64_t& size) const {
    size = 0;
    // Adds up the entries rather than taking total minus free, because the free size can also be
    // set on its own.
    for (const Entry& entry : drive_of(drive).entries) size += entry.size;
    return IsExistDrive(drive);
}

int DriveAllocation::SetAllocSize(uint32_t drive, uint64_t size) {
    return edit(drive, [&](Drive& d) {
        // Gives the size to each entry instead of dividing it: with three entries and a size of
        // 10, GetAllocSize() then answers 30.
        for (Entry& entry : d.entries) entry.size = size;
    });
}

void DriveAllocation::GetSize(uint64_t& total, uint64_t& allocated, uint64_t& free) const {
    total = allocated = 0;
    for (const auto& [letter, drive] : drives_) {
        total += drive.total;
        for (const Entry& entry : drive.entries) allocated += entry.size;
    }
    // Worked out from the sums, not from the drives' own free sizes. The min keeps the unsigned
    // difference from wrapping: 120 allocated of 100 gives 0.
    free = total - std::min(allocated, total);
}

// ---- Entries

int DriveAllocation::AddDriveAlloc(uint32_t drive, uint64_t size, int, int system, int released) {
    const bool added = edit(drive, [&](Drive& d) {
        d.entries.push_back({size, system != 0, released != 0});
        // Never takes more than there is: an entry of 50 on a drive with 30 free leaves 0, not a
        // huge unsigned number.
        d.free -= std::min(size, d.free);
        // Must follow the push_back, because the mark names the new entry by its index.
        if (released) SetRelItem(drive, count_of(d.entries) - 1, 1);
    });
    return added ? GetDriveAllocCount(drive) - 1 : -1;
}

int DriveAllocation::AddDriveAlloc(uint32_t drive, uint64_t size, uint64_t used, int allocated,
                                   int system, int released) {
    if (!edit(drive, [&](Drive& d) { d.used = std::min(used, d.total); })) return -1;
    AddDriveAlloc(drive, size, allocated, system, released);
    // Answers the number of entries, whereas the overload above answers the new entry's index: for
    // a first entry 1 here and 0 there.
    return GetDriveAllocCount(drive);
}

// Corrects the lists, too: they decide which recordings are released, so they must go on naming the
// same entries.
void DriveAllocation::erase_entry(uint32_t drive, int entry) {
    // The caller must have checked that both the drive and the entry exist.
    std::vector<Entry>& entries = drives_[drive].entries;
    entries.erase(entries.begin() + entry);
    for (List* list : {&selected_, &marked_}) {
        std::erase(*list, Pair{drive, entry});
        for (auto& [letter, index] : *list) {
            // Later entries move down by one: with 0, 1 and 3 in a list, erasing entry 1 leaves 0
            // and 2. The free cell's number is no index and must stay.
            if (letter == drive && index > entry && index != kFreeCell) --index;
        }
    }
}

int DriveAllocation::RemDriveAlloc(uint32_t drive, int entry) {
    if (find(drive, entry)) tell(kRemoved, drive, entry);
    // Looks the entry up again, because the receiver of the report may have changed the entries
    // meanwhile.
    return find(drive, entry) && edit(drive, [&](Drive& d) {
               // Limited by the total: with 80 of 100 free, erasing an entry of 30 gives 100.
               d.free = std::min(d.total, d.free + d.entries[entry].size);
               erase_entry(drive, entry);
           });
}

int DriveAllocation::RemAllDriveAlloc(uint32_t drive) {
    // Reports the whole drive before anything is erased, so that the reported indices still fit
    // the entries.
    for (int entry = 0; entry < GetDriveAllocCount(drive); ++entry) tell(kRemoved, drive, entry);
    return erase_all_entries(drive);
}

// Sends no reports, unlike RemAllDriveAlloc(), and its answers differ, too: 0 is success and -1 an
// unknown drive.
int DriveAllocation::RemAllocDrive(uint32_t drive) { return erase_all_entries(drive) ? 0 : -1; }

bool DriveAllocation::erase_all_entries(uint32_t drive) {
    return edit(drive, [&](Drive& d) {
        while (!d.entries.empty()) erase_entry(drive, 0);
        // Set outright instead of adding up the sizes, because an entry may have taken less free
        // space than its size.
        d.free = d.total;
    });
}

int DriveAllocation::GetDriveAllocCount(uint32_t drive) const {
    return count_of(drive_of(drive).entries);
}

int DriveAllocation::GetAllocSize(uint32_t drive, int entry, uint64_t& size) const {
    const Entry* const found = find(drive, entry);
    // Unlike the overload for a whole drive, this leaves the caller's size untouched when nothing
    // is found.
    if (found) size = found->size;
    return found != nullptr;
}

std::u16string DriveAllocation::GetAllocName(uint32_t drive, int entry) const {
    return find(drive, entry) ? find(drive, entry)->text : u"";
}

int DriveAllocation::SetAllocName(uint32_t drive, int entry, const char16_t* text) {
    return text && edit(drive, entry, [&](Entry& e) { e.text = text; });
}

int DriveAllocation::IsSystemDrive(uint32_t drive, int entry) const {
    return find(drive, entry) && find(drive, entry)->system;
}

int DriveAllocation::SetSystemDrive(uint32_t drive, int entry, int system) {
    return edit(drive, entry, [&](Entry& e) { e.system = system; });
}

int DriveAllocation::IsDbReleased(uint32_t drive, int entry) const {
    return find(drive, entry) && find(drive, entry)->released;
}

int DriveAllocation::IsDbAllocated(uint32_t drive, int entry) const {
    // Not simply the opposite of IsDbReleased(): for a missing entry both are 0.
    return find(drive, entry) && !find(drive, entry)->released;
}

Param DriveAllocation::GetItemData(uint32_t drive, int entry) const {
    return find(drive, entry) ? find(drive, entry)->data : 0;
}

int DriveAllocation::SetItemData(uint32_t drive, int entry, Param data) {
    return edit(drive, entry, [&](Entry& e) { e.data = data; });
}

// ---- The lists

void DriveAllocation::choose(List& list, Pair pair, bool on) {
    // Taking out works for any pair, but system entries and pairs already listed are not added. So
    // a list holds no pair twice and keeps the order of choosing. on_change() follows even when
    // nothing changed.
    if (!on) {
        std::erase(list, pair);
    } else if (!IsSystemDrive(pair.first, pair.second) && !std::ranges::count(list, pair)) {
        list.push_back(pair);
    }
    on_change();
}

void DriveAllocation::SetFmtItem(uint32_t drive, int value) {
    // The second number here is the given value, not an entry, which is why erase_entry() leaves
    // this list alone.
    formatted_.push_back({drive, value});
}

int DriveAllocation::IsSelItem(uint32_t drive, int entry) const {
    return std::ranges::count(selected_, Pair{drive, entry}) > 0;
}

int DriveAllocation::IsRelItem(uint32_t drive, int entry) const {
    return std::ranges::count(marked_, Pair{drive, entry}) > 0;
}

int DriveAllocation::IsFmtItem(uint32_t drive, int) const {
    // Compares only the drive, so one pair answers for all its entries.
    return std::ranges::count(formatted_, drive, &Pair::first) > 0;
}

int DriveAllocation::read(const List& list, int n, uint32_t& drive, int& entry) {
    // n counts places in the list, not entries. Past the end, both outputs stay as they were.
    if (!element_at(list, n)) return 0;
    std::tie(drive, entry) = list[n];
    return 1;
}

// An entry with a released database is unmarked, marked (in the list Rel) or selected (in the list
// Sel). The left button moves it one step in this order, any other button one step back.
void DriveAllocation::press(uint32_t drive, int entry, bool left) {
    // Both are read before the calls below change the lists.
    const bool selected = IsSelItem(drive, entry), marked = IsRelItem(drive, entry);
    int32_t code = kSelectionChanged;
    if (!IsDbReleased(drive, entry)) {
        // Already selected, so there is nothing to do or report. Entry 0 is exempt and reports a
        // press again.
        if (left && selected && entry != 0) return;
        SetSelItem(drive, entry, left);
    } else if (marked) {
        // Marked is the middle step, so either button leaves it: the left one goes on to selected,
        // another one back to unmarked.
        SetRelItem(drive, entry, 0);
        if (left) SetSelItem(drive, entry, 1);
        if (!left) code = kUnmarked;
    } else if (selected != left) {
        // Reached by the left button on an unmarked entry and by another button on a selected one.
        // Both end at marked, and only the first is reported as kMarkedForRelease.
        SetSelItem(drive, entry, 0);
        SetRelItem(drive, entry, 1);
        if (left) code = kMarkedForRelease;
    }
    // Left presses on an unmarked entry report kMarkedForRelease, then kSelectionChanged. Presses
    // of another button then report kSelectionChanged and kUnmarked. At either end of the order, a
    // further press changes nothing but is still reported as kSelectionChanged.
    tell(code, drive, entry);
}

}  // namespace zn
