#include "install/setup/copying/actions.h"

#include <string.h>
#include <unistd.h>

#include <chrono>

#include "common/registry/registry.h"
#include "install/common/paths.h"
#include "install/common/registry_path.h"
#include "platform/files/owner/owner_file.h"
#include "platform/programs/starting/child.h"
#include "platform/shell/desktop_entry.h"
#include "platform/text/utf.h"

namespace zn {

int InstallActions::fail(const std::string& reason) {
    if (error_.empty()) error_ = reason;
    return 0;
}

int InstallActions::move_main_module() {
    const ScriptHeader& header = script_.header();
    const std::string source = folders_.ExpandPlaceholders(text_of(header.main_module_source));
    const std::string module = folders_.ExpandPlaceholders(text_of(header.main_module));
    if (!source.empty() && FindFile(source) &&
        rename(NativePath(source).c_str(), NativePath(module).c_str()) != 0) {
        return fail(module + ": " + strerror(errno));
    }
    if (!module.empty()) list_.AddFile(module);
    return 1;
}

int InstallActions::MakeShortcut(const ShortcutEntry& entry) {
    const std::string folder = folders_.ExpandPlaceholders(text_of(entry.folder));
    const std::string link = folder + '\\' + text_of(entry.name) + ".desktop";
    if (!FindFolder(folder)) {
        if (!MakeFolderTree(folder)) return fail(folder + " cannot be made.");
        list_.AddFile(folder + '\\');
    }
    const platform::DesktopEntry made = {
        text_of(entry.name), NativePath(folders_.ExpandPlaceholders(text_of(entry.target))),
        NativePath(folders_.ExpandPlaceholders(text_of(entry.icon_file)))};
    if (!platform::write_desktop_entry(NativePath(link), made)) {
        return fail(link + " cannot be written.");
    }
    list_.AddFile(link);
    return 1;
}

int InstallActions::WriteRegistryEntry(const RegistryEntry& entry, bool always_list_key) {
    const std::string key = text_of(entry.key), value = text_of(entry.value);
    const auto path = ParseRegistryPath(key);
    if (!path) return fail(key + " is no registry key.");
    const bool is_new = !platform::has_registry_key(path->root, path->key);
    int written = 0;
    if (entry.type == kNumberValue) {
        written = set_reg_dword(path->root, path->key.c_str(), platform::to_utf16(value).c_str(),
                                entry.number);
    } else if (entry.type == kTextValue) {
        written = set_reg_str(
            path->root, path->key.c_str(),
            platform::to_utf16(folders_.ExpandPlaceholders(value)).c_str(),
            platform::to_utf16(folders_.ExpandPlaceholders(text_of(entry.text))).c_str());
    }
    if (!written) return fail(key + '\\' + value + " cannot be written.");
    if (is_new || always_list_key) list_.AddRegistry(key, "");
    list_.AddRegistry(key, value);
    return 1;
}

int InstallActions::StartProgram(const ProgramEntry& entry) {
    if (entry.action != kStartProgram) return 1;
    const std::string command = text_of(entry.command);
    // Expands each word by itself, so that a blank in a folder's name does no harm.
    std::vector<std::u16string> words;
    for (const std::string& word : platform::words_of(command)) {
        words.push_back(platform::to_utf16(folders_.ExpandPlaceholders(word)));
    }
    if (words.empty()) return fail("A program has no name.");
    const std::u16string program = words[0];
    words.erase(words.begin());
    platform::ChildProgram child;
    const int error = child.start(program, words, {}, platform::ChildProgram::Life::kOfItsOwn);
    if (error) return fail(std::string(strerror(error)) + " - " + command);
    // Waits 10 seconds at most, because a program with a window does not end. Its window is up by
    // then.
    if (entry.wait) child.wait(std::chrono::seconds(10));
    return 1;
}

int InstallActions::start_programs(bool before_copy) {
    for (const ScriptPart& part : script_.parts()) {
        for (const ProgramEntry& entry : part.programs) {
            if (!!entry.before_copy == before_copy && !StartProgram(entry)) return 0;
        }
    }
    return 1;
}

int InstallActions::RunPreCopyPrograms() { return start_programs(true); }

// Makes all entries that can be made. When a new version replaces an old one, a shortcut that
// cannot be written is no error, because the menu still has the old version's shortcut.
int InstallActions::make_entries() {
    const bool renews = FindFile(folders_.target + '\\' + kListName);
    int made = 1;
    for (const ScriptPart& part : script_.parts()) {
        for (const ShortcutEntry& entry : part.shortcuts) made &= MakeShortcut(entry) || renews;
    }
    if (renews) error_.clear();
    for (const ScriptPart& part : script_.parts()) {
        for (const RegistryEntry& entry : part.registry) made &= WriteRegistryEntry(entry, false);
    }
    return made;
}

int InstallActions::RunPostCopy() {
    int done = move_main_module();
    if (done) {
        done = make_entries();
        // Starts the programs even when an entry could not be made, because the recorder can record
        // without a place in the menu.
        done &= start_programs(false);
    }
    // Makes this entry in any case, because the uninstaller needs it to remove what is there.
    return write_uninstall_entry() && done;
}

int InstallActions::write_uninstall_entry() {
    const ScriptHeader& header = script_.header();
    const bool is_full = header.install_kind == kFullInstallation;
    const bool has_added_version = is_full && header.added_set_version[0];
    const struct {
        const char* name;
        std::string text;
        bool only_full, always_list_key;
    } kValues[] = {
        {"DisplayName", text_of(header.display_name), true, false},
        {"UninstallString", folders_.target + "\\uninstall " + text_of(header.model_name), true,
         true},
        {"InstalledPath", folders_.target, false, true},
        {"InstalledVersion",
         has_added_version ? script_.added_version : text_of(header.model_version), false, true},
        {"Installed MainModule", text_of(header.main_module), true, true},
    };
    int written = 1;
    for (const auto& value : kValues) {
        if (value.only_full && !is_full) continue;
        RegistryEntry entry{};
        put_text(entry.key, std::string(kUninstallKey) + '\\' + text_of(header.uninstall_key));
        put_text(entry.value, value.name);
        entry.type = kTextValue;
        put_text(entry.text, value.text);
        written &= WriteRegistryEntry(entry, value.always_list_key);
    }
    return written;
}

}  // namespace zn
