#include "gui/engine/dialogs/files/file_entries.h"

#include <sys/stat.h>

#include <algorithm>
#include <ctime>

#include "common/files/fs.h"
#include "common/text/zn_string.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/disks/drives.h"
#include "platform/files/names.h"
#include "platform/files/paths.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

std::u16string time_text(int64_t seconds) {
    const time_t time = seconds;
    tm local{};
    char text[32];
    if (!localtime_r(&time, &local) || !strftime(text, sizeof text, "%Y-%m-%d %H:%M", &local))
        return {};
    return to_utf16(text);
}

std::u16string file_type(const std::u16string& name) {
    const size_t dot = name.rfind(u'.');
    const std::u16string file = LoadStringW(u"IDS_FILE_KIND_FILE");
    return dot == name.npos ? file : upper_case(name.substr(dot + 1)) + u' ' + file;
}

const char16_t* drive_type(DriveKind kind) {
    switch (kind) {
        case DriveKind::kFixed:
            return u"IDS_FILE_DRIVE_LOCAL";
        case DriveKind::kRemovable:
            return u"IDS_FILE_DRIVE_REMOVABLE";
        case DriveKind::kNetwork:
            return u"IDS_FILE_DRIVE_NETWORK";
        case DriveKind::kDisc:
            return u"IDS_FILE_DRIVE_COMPACT";
    }
    return u"IDS_FILE_DRIVE_UNKNOWN";
}

std::strong_ordering compare(const FileEntry& a, const FileEntry& b, int column) {
    if (a.kind != b.kind) return a.kind <=> b.kind;
    const std::strong_ordering by_path = compare_names(a.path, b.path) <=> 0;
    const std::strong_ordering by_type = compare_names(a.type, b.type) <=> 0;
    const std::strong_ordering of_drives[] = {by_path, by_type, b.size <=> a.size,
                                              b.free <=> a.free};
    const std::strong_ordering of_files[] = {by_path, b.size <=> a.size, by_type,
                                             a.modified <=> b.modified};
    const std::strong_ordering order = (a.kind == FileEntry::kDrive ? of_drives : of_files)[column];
    return order != 0 ? order : by_path;
}

}  // namespace

std::u16string FileEntry::text(int column) const {
    if (column == 0) return name;
    if (kind == kDrive)
        return column == 1 ? type : size == 0 ? u"" : size_text(column == 2 ? size : free);
    if (column == 1) return kind == kFile ? size_text(size) : u"";
    return column == 2 ? type : time_text(modified);
}

std::vector<FileEntry> entries_of_folder(const std::u16string& folder) {
    std::vector<FileEntry> entries;
    const std::string native = find_path(folder);
    for (const std::string& native_name : names_in(native)) {
        const std::string file = native + '/' + native_name;
        const std::u16string name = to_utf16(native_name);
        const std::optional<EntryInfo> info = entry_info(file);
        struct stat status{};
        // Leaves out names with a backslash and those that are no UTF-8: a path with such a name
        // would mean another file.
        const bool can_be_named = name.find(u'\\') == name.npos && to_utf8(name) == native_name;
        if (!can_be_named || !info || stat(file.c_str(), &status) != 0) continue;

        const bool is_folder = info->attributes & kAttrFolder;
        entries.push_back(
            {is_folder ? FileEntry::kFolder : FileEntry::kFile, joined_path(folder, name), name,
             is_folder ? LoadStringW(u"IDS_FILE_KIND_FOLDER") : file_type(name),
             is_folder ? 0 : info->size, 0,
             info->attributes | (name[0] == u'.' ? uint32_t{kAttrHidden} : 0), status.st_mtime});
    }
    return entries;
}

std::vector<FileEntry> entries_of_drives() {
    std::vector<FileEntry> entries;
    const std::shared_ptr<const DriveTable> table = drives();
    for (const Drive& drive : *table) {
        // Z: is shown as the whole PC, so that users who look for a folder of their own find it
        // there.
        const bool is_whole_pc = drive.letter == u'Z';
        const std::u16string letter{drive.letter, u':'},
            type = LoadStringW(drive_type(is_whole_pc ? platform::DriveKind::kFixed : drive.kind)),
            name = is_whole_pc ? LoadStringW(u"IDS_FILE_WHOLE_PC") : type;
        const DriveSpace space = drive_space(drive.letter).value_or(DriveSpace{});
        entries.push_back({FileEntry::kDrive, letter + u'\\',
                           (drive.label.empty() ? name : drive.label) + u" (" + letter + u')', type,
                           space.total, space.free});
    }
    return entries;
}

void sort_entries(std::vector<FileEntry>& entries, int column, bool ascending) {
    std::ranges::stable_sort(entries, [=](const FileEntry& a, const FileEntry& b) {
        return (ascending ? compare(a, b, column) : compare(b, a, column)) < 0;
    });
}

std::u16string size_text(uint64_t bytes, int decimals) {
    constexpr const char16_t* kUnits[] = {u"KB", u"MB", u"GB", u"TB", u"HB"};
    constexpr int kStep = 1024;
    ZnStringW text;
    if (bytes < kStep) return text.format(u"%d Bytes", static_cast<int>(bytes)), text.str();
    double value = 1.0 * bytes / kStep;
    size_t unit = 0;
    for (; value >= kStep && unit + 1 < std::size(kUnits); ++unit) value /= kStep;
    text.format(decimals == 1 ? u"%.1lf %s" : u"%.2lf %s", value, kUnits[unit]);
    return text.str();
}

std::u16string joined_path(const std::u16string& folder, const std::u16string& name) {
    return folder.ends_with(u'\\') ? folder + name : folder + u'\\' + name;
}

}  // namespace zn
