// The drives of a recorder, what is allocated on each, and what the operator has chosen to record
// on, to keep released and to format.
//
// A drive is identified by its letter, and an entry by its index on the drive. Questions about one
// that does not exist are answered with 0. Sizes are bytes.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "common/types.h"
#include "gui/controls/chart/model.h"

namespace zn {

// "1.50 KB"
std::u16string drive_size_text(uint64_t bytes);

class DriveAllocation : public Model {
 public:
    static constexpr int kDriveCell = -1, kFreeCell = 0xFFFF;  // in place of an entry
    static constexpr int kEditor = 0, kInformation = 1;        // modes

    static constexpr int32_t kDriveAdded = -98;
    static constexpr int32_t kRemoved = -97;  // sent before an entry or a drive is removed
    static constexpr int32_t kSelectionChanged = -96;
    static constexpr int32_t kMarkedForRelease = -95;
    static constexpr int32_t kUnmarked = -94;

    // ---- Drives. `kind` is 3 for a local drive and 4 for a network drive. Only the information
    // view shows `used`. AddDrive returns 0 when the drive exists already.
    int AddDrive(uint32_t drive, uint32_t kind, uint64_t total, int file_system);
    int AddDrive(uint32_t drive, uint32_t kind, uint64_t total, uint64_t used, int file_system);
    int RemDrive(uint32_t drive);
    void RemAllDrive();
    int GetDriveCount() const { return count_of(drives_); }
    int IsExistDrive(uint32_t drive) const { return drives_.contains(drive); }
    int SetVolume(uint32_t drive, const char16_t* label);

    int SetTotalSize(uint32_t drive, uint64_t size);
    int SetFreeSize(uint32_t drive, uint64_t size);
    int GetAllocSize(uint32_t drive, uint64_t& size) const;  // the sum of its entries

    // ---- Entries. A released database is one to which the recorder no longer records, but whose
    // recordings it has kept. AddDriveAlloc puts it on the list Rel (see below), so it stays
    // released unless the operator changes that.
    //
    // Returns the index of the new entry, or -1 when there is no such drive.
    int AddDriveAlloc(uint32_t drive, uint64_t size, int allocated, int system, int released);
    // For the information view. Returns the new number of entries, or -1.
    int AddDriveAlloc(uint32_t drive, uint64_t size, uint64_t used, int allocated, int system,
                      int released);
    // Both also take the entries off the lists Sel and Rel; see below.
    int RemAllDriveAlloc(uint32_t drive);
    int RemAllocDrive(uint32_t drive);  // without notifications; returns 0, or -1 for no drive
    int GetDriveAllocCount(uint32_t drive) const;
    int SetAllocName(uint32_t drive, int entry, const char16_t* text);
    int IsSystemDrive(uint32_t drive, int entry) const;
    int IsDbReleased(uint32_t drive, int entry) const;  // even if it is not on the list Rel
    Param GetItemData(uint32_t drive, int entry) const;

    // ---- The lists of what the operator has chosen, in his order. Sel: where to record. Rel: the
    // released databases that stay released. Fmt: what to format. Sel and Rel never take the
    // system's entry.
    void SetSelItem(uint32_t drive, int entry, int on) { choose(selected_, {drive, entry}, on); }
    void SetRelItem(uint32_t drive, int entry, int on) { choose(marked_, {drive, entry}, on); }
    void SetFmtItem(uint32_t drive, int value);
    int IsSelItem(uint32_t drive, int entry) const;
    int IsRelItem(uint32_t drive, int entry) const;
    int IsFmtItem(uint32_t drive, int /*entry*/ = 0) const;
    int GetSelItem(int n, uint32_t& drive, int& entry) const {
        return read(selected_, n, drive, entry);
    }

    // What a press of the left or another button does to an entry or a free cell.
    void press(uint32_t drive, int entry, bool left);

    // ---- The picture
    // The information view shows what is used and what is free in place of what is allocated.
    void ModeChange(int mode) { mode_ = mode, on_change(); }
    int GetItemHeight() const { return row_height_; }
    void SetMinFreeItem(int width) { least_free_ = width, on_change(); }
    void SetMinAllocItem(int width) { least_entry_ = width, on_change(); }
    int GetMinAllocItem() const { return least_entry_; }

    struct Cell {
        uint32_t drive;
        int entry;
        RECT rect;
        uint32_t look;  // a drawing id
        std::u16string text;
    };
    // Row by row. The largest drive takes the whole width.
    std::vector<Cell> cells(int width) const;

    // ---- Only for programs outside the suite
    uint32_t IndexToDrive(int index) const;
    int DriveToIndex(uint32_t drive) const;  // -1: none
    uint32_t GetDriveTypeW(uint32_t drive) const;
    int GetFileSystem(uint32_t drive, int& file_system) const;
    int SetFileSystem(uint32_t drive, int file_system);
    std::u16string GetVolume(uint32_t drive) const;
    int GetTotalSize(uint32_t drive, uint64_t& size) const;
    int GetFreeSize(uint32_t drive, uint64_t& size) const;
    int SetAllocSize(uint32_t drive, uint64_t size);  // gives each entry this size
    int RemDriveAlloc(uint32_t drive, int entry);     // also off the lists Sel and Rel
    int GetAllocSize(uint32_t drive, int entry, uint64_t& size) const;
    // An entry has only one text: its name is also its folder.
    std::u16string GetAllocName(uint32_t drive, int entry) const;
    std::u16string GetAllocDir(uint32_t drive, int entry) const {
        return GetAllocName(drive, entry);
    }
    int SetAllocDir(uint32_t drive, int entry, const char16_t* text) {
        return SetAllocName(drive, entry, text);
    }
    int SetSystemDrive(uint32_t drive, int entry, int system);
    int IsDbAllocated(uint32_t drive, int entry) const;
    int SetItemData(uint32_t drive, int entry, Param data);
    int GetSelCount() const { return count_of(selected_); }
    int GetRelCount() const { return count_of(marked_); }
    int GetFmtCount() const { return count_of(formatted_); }
    int GetRelItem(int n, uint32_t& drive, int& entry) const {
        return read(marked_, n, drive, entry);
    }
    int GetFmtItem(int n, uint32_t& drive, int& value) const {
        return read(formatted_, n, drive, value);
    }
    void RemAllSelItem() { selected_.clear(), on_change(); }
    void RemAllRelItem() { marked_.clear(), on_change(); }
    void RemAllFmtItem() { formatted_.clear(); }
    void SetDriveWidth(int width) { drive_width_ = width, on_change(); }
    int GetDriveWidth() const { return drive_width_; }
    void SetItemHeignt(int height) { row_height_ = height, on_change(); }
    int GetMinFreeItem() const { return least_free_; }
    // Over all drives; free is what is not allocated.
    void GetSize(uint64_t& total, uint64_t& allocated, uint64_t& free) const;

 protected:
    virtual void tell(int32_t /*code*/, uint32_t /*drive*/, int /*entry*/) {}

 private:
    struct Entry {
        uint64_t size = 0;
        bool system = false;
        bool released = false;  // holds a released database
        std::u16string text{};
        Param data = 0;
    };
    struct Drive {
        uint32_t kind = 0;
        int file_system = 0;
        uint64_t total = 0, free = 0, used = 0;
        std::u16string volume{};
        std::vector<Entry> entries{};
    };
    using Pair = std::pair<uint32_t, int>;
    using List = std::vector<Pair>;

    // A drive that does not exist reads as all zero; find returns null for a missing entry.
    const Drive& drive_of(uint32_t drive) const;
    const Entry* find(uint32_t drive, int entry) const;
    template <class Edit>
    int edit(uint32_t drive, Edit how);
    template <class Edit>
    int edit(uint32_t drive, int entry, Edit how);
    void choose(List& list, Pair pair, bool on);
    static int read(const List& list, int n, uint32_t& drive, int& entry);
    void erase_entry(uint32_t drive, int entry);
    bool erase_all_entries(uint32_t drive);  // false when there is no such drive
    Cell entry_cell(uint32_t drive, int entry) const;
    void add_row(uint32_t drive, int top, double scale, int width, std::vector<Cell>& cells) const;

    std::map<uint32_t, Drive> drives_;
    List selected_, marked_, formatted_;
    int mode_ = kEditor;
    int drive_width_ = 100, row_height_ = 70, least_free_ = 30, least_entry_ = 70;
};

}  // namespace zn
