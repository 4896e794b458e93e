#include "platform/programs/versions/kept_version.h"

#include <stdio.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>

#include "platform/files/paths.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/registry/registry.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr char16_t kKeptKey[] = u"SOFTWARE\\Zorvane\\Before";

bool is_there(const fs::path& path) { return fs::exists(fs::symlink_status(path)); }
bool is_folder(const fs::path& path) { return fs::is_directory(fs::symlink_status(path)); }

// The folder that this key of the registry names, or the program folder when it names none. It
// names none when no version was installed, and the program folder only has links to where the
// programs were built (link_programs).
fs::path folder_in(const char16_t* key) {
    const auto noted = read_registry(HKEY_LOCAL_MACHINE, key, u"Path");
    const std::string folder = noted ? find_path(noted->text()) : "";
    return folder.empty() ? find_path(kProgramFolder) : folder;
}

fs::path kept() { return folder_in(kKeptKey) += ".before"; }
fs::path unfinished() { return kept() += ".new"; }  // being made, or being removed

// Whether programs write this entry, which is then neither kept nor put back. "running.dat" and
// "restarted.txt" tell of the recorder's last run, which may have been another version's, and crash
// reports (.log) tell why a version did not work.
bool belongs_to_programs(const fs::path& entry) {
    constexpr const char* kNames[] = {
        "setup", "as", "recorded", "Downloaded", "running.dat", "restarted.txt", "dbinfo.bak"};
    std::string extension = entry.extension();
    std::ranges::transform(extension, extension.begin(), tolower);
    return std::ranges::find(kNames, entry.filename()) != std::end(kNames) || extension == ".xml" ||
           extension == ".log";
}

// Makes the link beside its place first, so that a program always finds the old file or the new
// one.
void put_link(const fs::path& from, const fs::path& to) {
    const fs::path beside = fs::path(to) += ".put-back";
    fs::remove(beside);
    if (fs::is_symlink(from)) {
        fs::copy_symlink(from, beside);
    } else {
        fs::create_hard_link(from, beside);
    }
    if (is_folder(to)) fs::remove_all(to);
    fs::rename(beside, to);
    fs::remove(beside);  // rename() leaves it when both are the same file already
}

// Makes the folder `to` like `from`.
void link_tree(const fs::path& from, const fs::path& to, bool is_top = true) {
    if (is_there(to) && !is_folder(to)) fs::remove(to);
    fs::create_directory(to);
    for (const fs::directory_entry& entry : fs::directory_iterator(to)) {
        const fs::path name = entry.path().filename();
        if (!(is_top && belongs_to_programs(name)) && !is_there(from / name)) fs::remove_all(entry);
    }
    for (const fs::directory_entry& entry : fs::directory_iterator(from)) {
        const fs::path name = entry.path().filename();
        if (is_top && belongs_to_programs(name)) continue;
        if (is_folder(entry)) {
            link_tree(entry, to / name, false);
        } else {
            put_link(entry, to / name);
        }
    }
}

bool copy_values(const char16_t* from, const char16_t* to) {
    bool done = true;
    for (const char16_t* name : kVersionValues) {
        const auto value = read_registry(HKEY_LOCAL_MACHINE, from, name);
        if (value) {
            done &= write_registry(HKEY_LOCAL_MACHINE, to, name, *value);
        } else {
            done &= remove_registry_value(HKEY_LOCAL_MACHINE, to, name);
        }
    }
    return done;
}

}  // namespace

// Refuses while a version is kept: that version still has to be put back, because the program
// folder may hold half a version.
bool keep_version() try {
    if (has_kept_version() || !copy_values(kVersionKey, kKeptKey)) return false;
    fs::remove_all(unfinished());
    link_tree(folder_in(kVersionKey), unfinished());
    fs::rename(unfinished(), kept());
    return flush_folder_of(kept());
} catch (const fs::filesystem_error& error) {
    fprintf(stderr, "%s\n", error.what());
    return false;
}

bool has_kept_version() { return is_folder(kept()); }

bool put_version_back() try {
    if (!has_kept_version()) return false;
    link_tree(kept(), folder_in(kKeptKey));
    return copy_values(kKeptKey, kVersionKey);
} catch (const fs::filesystem_error& error) {
    fprintf(stderr, "%s\n", error.what());
    return false;
}

void forget_kept_version() {
    std::error_code error;
    fs::remove_all(unfinished(), error);
    fs::rename(kept(), unfinished(), error);
    fs::remove_all(unfinished(), error);
    if (!has_kept_version()) remove_registry_key(HKEY_LOCAL_MACHINE, kKeptKey);
}

}  // namespace platform
