#include "platform/programs/versions/kept_version.h"

#include <stdio.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "platform/files/paths.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/registry/registry.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

constexpr char16_t kKeptKey[] = u"SOFTWARE\\Zorvane\\Before";

bool is_there(const fs::path& path) { return fs::exists(fs::symlink_status(path)); }
bool is_folder(const fs::path& path) { return fs::is_directory(fs::symlink_status(path)); }

// The folder that this key of the registry names, or the program folder when it names none. It
// names none when no version was installed, and the program folder only has links to where the
// programs were built (link_programs).
std::u16string path_in(const char16_t* key) {
    const auto noted = read_registry(HKEY_LOCAL_MACHINE, key, u"Path");
    return noted && !find_path(noted->text()).empty() ? noted->text() : kProgramFolder;
}
fs::path folder_in(const char16_t* key) { return find_path(path_in(key)); }

fs::path kept() { return folder_in(kKeptKey) += ".before"; }
fs::path unfinished() { return kept() += ".new"; }  // being made, or being removed

using Names = std::set<fs::path>;

Names names_in(const fs::path& folder) {
    Names names;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder))
        names.insert(entry.path().filename());
    return names;
}

// The entries of the program folder, or of the kept one, that are its version's: those that the
// installer has listed or, where the programs were built, the links to them. All others were
// written by the programs, such as their settings, or belong to an owner who has installed the
// suite among his files.
Names parts_of_version(const fs::path& folder) {
    constexpr char kList[] = "flist.lst";
    const std::string start = to_utf8(path_in(kKeptKey)) + '\\';
    Names parts;
    if (std::ifstream list(folder / kList); list) {
        for (std::string line; std::getline(list, line);) {
            const size_t place = line.find(start);
            if (place == line.npos) continue;
            line.erase(0, place + start.size());
            // The last line is the folder's own.
            parts.insert(line.empty() ? kList : line.substr(0, line.find('\\')));
        }
        // A list that was cut off lacks programs, which would not come back.
        return parts.contains(kList) ? parts : Names();
    }
    for (const fs::path& name : names_in(folder)) {
        if (fs::is_symlink(folder / name)) parts.insert(name);
    }
    return parts;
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

// Makes `to` like `from`: a file, a link, a folder with all that is in it, or nothing.
void link_tree(const fs::path& from, const fs::path& to) {
    if (!is_there(from)) {
        fs::remove_all(to);
    } else if (!is_folder(from)) {
        put_link(from, to);
    } else {
        if (!is_folder(to)) fs::remove(to);
        fs::create_directory(to);
        Names names = names_in(from);
        names.merge(names_in(to));
        for (const fs::path& name : names) link_tree(from / name, to / name);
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
    const fs::path folder = folder_in(kKeptKey);
    const Names parts = parts_of_version(folder);
    if (parts.empty()) return false;
    fs::create_directory(unfinished());
    for (const fs::path& name : parts) link_tree(folder / name, unfinished() / name);
    fs::rename(unfinished(), kept());
    return flush_folder_of(kept());
} catch (const fs::filesystem_error& error) {
    fprintf(stderr, "%s\n", error.what());
    return false;
}

bool has_kept_version() { return is_folder(kept()); }

bool put_version_back() try {
    if (!has_kept_version()) return false;
    const fs::path folder = folder_in(kKeptKey);
    // Not all that is kept: the agents of earlier versions have also kept the owner's files, and
    // what programs write.
    Names parts = parts_of_version(kept());
    parts.merge(parts_of_version(folder));  // what only the other version has must go
    for (const fs::path& name : parts) link_tree(kept() / name, folder / name);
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
