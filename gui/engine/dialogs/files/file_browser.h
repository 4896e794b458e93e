// All that the file panel knows and decides, without a window: the folder that is listed, the way
// back, and whether what the user has typed or selected is a choice.
#pragma once

#include "gui/engine/dialogs/files/file_entries.h"

namespace zn {

enum FilePanelType : uint32_t { kFileOpen = 1, kFileSave = 2, kFileFolder = 4 };

enum FilePanelFlag : uint32_t {
    kFileMultiSel = 0x1,  // for opening only
    kFileHideReadOnly = 0x4,
    kFileShowHidden = 0x8,
    kFileShowSystem = 0x10,
    kFileNoDelete = 0x20,
};

struct FileFilter {
    std::u16string description, pattern;
};
// "Text (*.txt)|*.txt|All (*.*)|*.*||"
std::vector<FileFilter> parse_filters(std::u16string_view text);

bool is_plain_name(const std::u16string& name);  // whether a new file or folder may have it

class FileBrowser {
 public:
    struct Verdict {
        enum Kind { kChosen, kChosenIfReplaced, kListed, kRefused } kind;
        std::vector<std::u16string> paths{};
        const char16_t* reason = nullptr;  // the id of a text of the skin
    };

    // Set by the caller before the first listing.
    uint32_t type = kFileOpen, flags = 0;
    uint32_t excluded_drives = 0;  // bit 0: A
    std::vector<FileFilter> filters;
    // Excludes those of these drives that are there now. A stick may be plugged in later.
    void exclude(uint32_t letters);

    // Empty while the drives are listed.
    const std::u16string& folder() const { return folder_; }
    const std::vector<FileEntry>& entries() const { return entries_; }
    std::vector<FileEntry> offered_drives() const;
    int find(const std::u16string& path) const;  // its row, or -1

    // False, and nothing changes, for a path that is no folder or lies on an excluded drive.
    bool list(const std::u16string& folder);
    bool can_go_back() const { return !history_.empty(); }
    void go_back();
    // Both list the folder anew.
    void choose_filter(int index);
    void set_pattern(std::u16string pattern);
    int filter() const { return filter_; }
    // The name without the extension of another filter than the chosen one, if that has one, too.
    std::u16string name_for_filter(const std::u16string& name) const;
    // Sorting by the same column again reverses the order.
    void sort_by(int column);
    int sort_column() const { return sort_column_; }

    // The whole path that `typed` means, which may be a name in the listed folder. Empty for a mere
    // name while the drives are listed, and for a path on an excluded or missing drive.
    std::u16string path_of(const std::u16string& typed) const;
    Verdict confirm(const std::u16string& typed, const std::vector<int>& selected_rows);
    // Both list the folder anew, unless remove() refuses the entry. make_folder returns the new
    // folder's path, or an empty one. All USB sticks share one drive, which has a folder for each.
    // At the top of that drive, make_folder first goes to the stick that was plugged in last.
    std::u16string make_folder(const std::u16string& name);
    bool remove(FileEntry entry);

 private:
    bool is_excluded(char16_t letter) const;
    bool is_in_bounds(const std::u16string& path) const;
    bool is_listed(const FileEntry& entry) const;
    bool enter(const std::u16string& folder);
    void refresh();
    Verdict confirm_save(const std::u16string& typed);

    std::u16string folder_, pattern_;
    bool has_listed_ = false;
    std::vector<FileEntry> entries_;
    std::vector<std::u16string> history_;
    int filter_ = -1;
    int sort_column_ = 0;
    bool ascending_ = true;
};

}  // namespace zn
