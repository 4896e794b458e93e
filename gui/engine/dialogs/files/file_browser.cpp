#include "gui/engine/dialogs/files/file_browser.h"

#include <filesystem>

#include "common/files/fs.h"
#include "common/text/wildcard.h"
#include "platform/disks/drives.h"
#include "platform/disks/mounts.h"
#include "platform/files/names.h"
#include "platform/files/path_parts.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

using namespace platform;
using Verdict = FileBrowser::Verdict;

Verdict refused(const char16_t* reason) { return {Verdict::kRefused, {}, reason}; }

// The path with links followed and a slash at the end: a file lies in a folder exactly when its
// path starts with the folder's.
std::string real_place(const std::string& native) {
    std::error_code error;
    const std::string real = std::filesystem::weakly_canonical(native + '/', error);
    return error ? native + '/' : real.ends_with('/') ? real : real + '/';
}

// The letter of the drive in whose folder `place` lies; 0 when it lies on no drive but Z:. It may
// differ from a path's own letter, because a drive's folder can also be reached through another
// drive or a link.
char16_t drive_at(const std::string& place) {
    size_t longest = 0;
    char16_t letter = 0;
    const std::shared_ptr<const DriveTable> table = drives();
    for (const Drive& drive : *table) {
        const std::string root = real_place(drive.folder);
        // Skips Z:, which holds all files of the PC and therefore has an empty folder.
        if (drive.folder.empty() || !place.starts_with(root) || root.size() <= longest) continue;
        longest = root.size();
        letter = drive.letter;
    }
    return letter;
}

// Whether the folder belongs to the suite, whose files cannot be deleted here: without its
// accounts, for example, the next start would let anybody in.
bool is_of_the_suite(const std::string& place) {
    const char16_t drive = drive_at(place);
    return drive == u'C' || (!drive && place.starts_with(real_place(root_folder())));
}

// ".jpg" for "*.jpg"; empty for "*.*".
std::u16string extension_of(const std::u16string& pattern) {
    const size_t dot = pattern.rfind(u'.');
    return dot == pattern.npos || pattern.find_first_of(u"*?", dot) != pattern.npos
               ? u""
               : pattern.substr(dot);
}

}  // namespace

bool is_plain_name(const std::u16string& name) {
    return name.find_first_not_of(u". ") != name.npos &&
           name.find_first_of(u"\\/:*?\"<>|") == name.npos;
}

std::vector<FileFilter> parse_filters(std::u16string_view text) {
    const auto take = [&text] {
        const std::u16string part(text.substr(0, text.find(u'|')));
        text.remove_prefix(std::min(part.size() + 1, text.size()));
        return part;
    };
    std::vector<FileFilter> filters;
    while (!text.empty() && text.front() != u'|') filters.push_back({take(), take()});
    return filters;
}

void FileBrowser::exclude(uint32_t letters) {
    excluded_drives = 0;
    const std::shared_ptr<const DriveTable> table = drives();
    for (const Drive& drive : *table) excluded_drives |= letters & 1u << (drive.letter - u'A');
}

bool FileBrowser::is_excluded(char16_t letter) const {
    return drive_letter(letter) && excluded_drives >> (drive_letter(letter) - u'A') & 1;
}

bool FileBrowser::is_in_bounds(const std::u16string& path) const {
    return !path.empty() && !is_excluded(path[0]) && find_drive(path[0]) &&
           !is_excluded(drive_at(real_place(find_path(path))));
}

std::vector<FileEntry> FileBrowser::offered_drives() const {
    std::vector<FileEntry> offered = entries_of_drives();
    std::erase_if(offered, [this](const FileEntry& drive) { return is_excluded(drive.path[0]); });
    return offered;
}

bool FileBrowser::is_listed(const FileEntry& entry) const {
    const uint32_t unwanted = (flags & kFileShowSystem ? 0 : uint32_t{kAttrSystem}) |
                              (flags & kFileShowHidden ? 0 : uint32_t{kAttrHidden}) |
                              (flags & kFileHideReadOnly ? uint32_t{kAttrReadOnly} : 0);
    if (entry.attributes & unwanted) return false;
    if (entry.kind != FileEntry::kFile) return true;
    return type != kFileFolder &&
           (pattern_.empty() || pattern_ == u"*.*" ||
            ptmatch(pattern_.c_str(), entry.name.c_str(), kMatchIgnoreCase) == 0);
}

void FileBrowser::refresh() {
    if (!has_listed_) return;
    entries_ = folder_.empty() ? offered_drives() : entries_of_folder(folder_);
    std::erase_if(entries_, [this](const FileEntry& entry) { return !is_listed(entry); });
    sort_entries(entries_, sort_column_, ascending_);
}

bool FileBrowser::enter(const std::u16string& folder) {
    const std::u16string path = folder.empty() ? folder : full_path(folder);
    if (!folder.empty() && (!is_in_bounds(path) || !fs_is_dir(path.c_str()))) return false;
    folder_ = path;
    has_listed_ = true;
    refresh();
    return true;
}

bool FileBrowser::list(const std::u16string& folder) {
    const std::u16string before = folder_;
    const bool was_somewhere = has_listed_;
    if (!enter(folder)) return false;
    if (was_somewhere && folder_ != before) history_.push_back(before);
    return true;
}

// Skips folders that no longer exist.
void FileBrowser::go_back() {
    for (bool arrived = false; !arrived && !history_.empty(); history_.pop_back())
        arrived = enter(history_.back());
}

void FileBrowser::choose_filter(int index) {
    filter_ = index;
    set_pattern(index >= 0 && index < std::ssize(filters) ? filters[index].pattern : u"");
}

std::u16string FileBrowser::name_for_filter(const std::u16string& name) const {
    if (extension_of(pattern_).empty()) return name;
    for (const FileFilter& filter : filters) {
        const size_t length = extension_of(filter.pattern).size();
        if (length && ptmatch(filter.pattern.c_str(), name.c_str(), kMatchIgnoreCase) == 0)
            return name.substr(0, name.size() - length);
    }
    return name;
}

void FileBrowser::set_pattern(std::u16string pattern) {
    pattern_ = std::move(pattern);
    refresh();
}

void FileBrowser::sort_by(int column) {
    if (column < 0 || column >= kFileColumns) return;
    ascending_ = column != sort_column_ || !ascending_;
    sort_column_ = column;
    sort_entries(entries_, sort_column_, ascending_);
}

int FileBrowser::find(const std::u16string& path) const {
    for (int row = 0; row < std::ssize(entries_); ++row) {
        if (compare_names(entries_[row].path, path) == 0) return row;
    }
    return -1;
}

std::u16string FileBrowser::path_of(const std::u16string& typed) const {
    if (typed.starts_with(u'/')) return path_of(suite_path(to_utf8(typed)));
    const bool is_whole = typed.size() >= 2 && typed[1] == u':';
    if (!is_whole && folder_.empty()) return {};
    const std::u16string path = full_path(is_whole ? typed : joined_path(folder_, typed));
    return is_in_bounds(path) ? path : u"";
}

Verdict FileBrowser::confirm(const std::u16string& typed, const std::vector<int>& selected_rows) {
    if (type == kFileSave) return confirm_save(typed);
    const FileEntry::Kind wanted = type == kFileFolder ? FileEntry::kFolder : FileEntry::kFile;
    const char16_t* const missing =
        type == kFileFolder ? u"IDS_FILE_MSG_NOT_FOLDER" : u"IDS_FILE_MSG_NOT_FILE";

    Verdict chosen{Verdict::kChosen};
    for (const int row : selected_rows) {
        if (entries_[row].kind == wanted && is_in_bounds(entries_[row].path))
            chosen.paths.push_back(entries_[row].path);
    }
    if (!chosen.paths.empty()) return chosen;
    if (selected_rows.size() == 1 && list(std::u16string(entries_[selected_rows[0]].path)))
        return {Verdict::kListed};

    const std::u16string path = path_of(typed);
    if (!selected_rows.empty() || path.empty() || !fs_is_exist(path.c_str()))
        return refused(missing);
    if (type == kFileFolder) {
        const std::u16string folder = folder_to_write(path);
        if (!fs_is_dir(folder.c_str()) || !is_in_bounds(folder)) return refused(missing);
        return {Verdict::kChosen, {typed.empty() ? joined_path(folder, u"") : folder}};
    }
    if (!fs_is_dir(path.c_str())) return {Verdict::kChosen, {path}};
    return !typed.empty() && list(path) ? Verdict{Verdict::kListed} : refused(missing);
}

Verdict FileBrowser::confirm_save(const std::u16string& typed) {
    if (typed.empty()) return refused(u"IDS_FILE_MSG_SELECT");
    std::u16string path = path_of(typed);
    if (!path.empty() && list(path)) return {Verdict::kListed};
    if (path.empty() || !fs_is_dir(folder_above(path).c_str()))
        return refused(u"IDS_FILE_MSG_NOT_FOLDER");
    path = joined_path(folder_to_write(folder_above(path)), name_of(path));

    // A name with the extension of another filter chooses that filter.
    for (int i = 0; i < std::ssize(filters); ++i) {
        const std::u16string& pattern = filters[i].pattern;
        if (!extension_of(pattern).empty() &&
            ptmatch(pattern.c_str(), name_of(path).c_str(), kMatchIgnoreCase) == 0)
            filter_ = i, pattern_ = pattern;
    }
    // Checks the name with the filter's extension, because the caller adds it to the chosen name.
    const bool has_filter = filter_ >= 0 && filter_ < std::ssize(filters);
    const std::u16string extension = has_filter ? extension_of(filters[filter_].pattern) : u"";
    if (ptmatch((u'*' + extension).c_str(), path.c_str(), kMatchIgnoreCase) == 0)
        path.resize(path.size() - extension.size());
    const std::u16string file = path + extension;
    if (!is_plain_name(name_of(path)) || fs_is_dir(file.c_str()) || !is_in_bounds(file))
        return refused(u"IDS_FILE_MSG_BAD_NAME");
    return {fs_is_exist(file.c_str()) ? Verdict::kChosenIfReplaced : Verdict::kChosen, {path}};
}

std::u16string FileBrowser::make_folder(const std::u16string& name) {
    list(folder_to_write(folder_));
    const std::u16string path = is_plain_name(name) ? path_of(name) : u"";
    const bool made = !path.empty() && fs_mak_dir(path.c_str());
    refresh();
    return made ? path : u"";
}

bool FileBrowser::remove(FileEntry entry) {
    if (entry.kind == FileEntry::kDrive || !is_in_bounds(entry.path)) return false;
    if (is_of_the_suite(real_place(find_path(folder_above(entry.path))))) return false;
    // A folder in which a whole drive lies is not removed either.
    const std::string place = real_place(find_path(entry.path));
    const std::shared_ptr<const DriveTable> table = drives();
    for (const Drive& drive : *table) {
        if (real_place(drive.folder).starts_with(place)) return false;
    }
    // Nor is the folder where a stick is mounted: the folder would stay, and lose all that it
    // holds.
    for (const std::string& disk : mount_points()) {
        if ((disk + '/').starts_with(place)) return false;
    }
    const bool removed = entry.kind == FileEntry::kFolder ? fs_del_dir(entry.path.c_str())
                                                          : fs_del_file(entry.path.c_str());
    refresh();
    return removed;
}

}  // namespace zn
