#include "install/setup/start_up.h"

#include <pwd.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <fstream>

#include "common/ids/version_text.h"
#include "common/log/event_log.h"
#include "common/log/log_folder.h"
#include "install/common/formats.h"
#include "install/common/paths.h"
#include "install/common/registry_path.h"
#include "platform/files/entries.h"
#include "platform/files/names.h"
#include "platform/files/paths.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"

namespace zn {

uint32_t GetFlags(std::string_view command_line) {
    std::string text(command_line);
    for (char& c : text) c = tolower(static_cast<unsigned char>(c));
    uint32_t flags = 0;
    for (const auto& [name, flag] : {std::pair("/a", kAutomatic), std::pair("/p", kProbe),
                                     std::pair("/s", kSilent), std::pair("/l", kLogged)}) {
        if (text.find(name) != text.npos) flags |= flag;
    }
    return flags;
}

// Whether a user has started the installer with sudo, perhaps because he has just needed sudo for
// the Debian package. He wants the suite for himself, not for root.
static bool is_meant_for_another_user() {
    const char* const user = getenv("SUDO_USER");
    return geteuid() == 0 && user && *user && user != std::string_view("root");
}

// Whether the suite's root folder belongs to the user although the installer runs as superuser, as
// with `sudo -E`. The user's recorder could not read what the superuser installs there.
static bool keeps_his_folders() {
    struct stat root;
    return stat(platform::root_folder().c_str(), &root) == 0 && root.st_uid != 0;
}

static bool is_installed_in(const std::string& folder) {
    return !folder.empty() && FindFile(folder + '\\' + kListName);
}

StartUp::StartUp(const std::string& set_folder, uint32_t flags)
    : set_folder(set_folder), flags(flags), folders(script.header()) {
    if (!script.Load(InstallScript::kSetup, set_folder)) {
        failure_ = "The installer's files are missing or damaged.";
        return;
    }
    constexpr char kWithoutSudo[] =
        "Start this without sudo. Otherwise everything belongs to root, and nothing is in your "
        "menu.";
    if (is_meant_for_another_user() && keeps_his_folders()) {
        failure_ = kWithoutSudo;
        return;
    }
    const bool is_update = script.header().install_kind == kUpdate;
    find_installed_copy();
    // Offers the folder of the installed copy, unless that copy is gone.
    if (!is_update && !(flags & kAutomatic) && !is_installed_in(folders.target))
        folders.target.clear();
    if (!is_update && folders.target.empty()) {
        folders.target = folders.ExpandPlaceholders(text_of(script.header().target_folder));
        const std::string key = text_of(script.header().uninstall_key);
        if (!(flags & kAutomatic) && is_meant_for_another_user() &&
            ReadUninstallText(key, "InstalledPath").empty()) {
            failure_ = kWithoutSudo;
        }
    }
}

void StartUp::find_installed_copy() {
    const ScriptHeader& header = script.header();
    const std::string key = text_of(header.uninstall_key);
    folders.target = ReadUninstallText(key, "InstalledPath");
    if (header.install_kind != kUpdate) return;
    if (folders.target.empty()) {
        folders.target = FolderOf(ReadUninstallText(key, "UninstallString"));
    }
    if (folders.target.empty()) {
        failure_ = folders.ExpandPlaceholders(
            "Cannot find the existing installed program. Install '<MODEL_NAME> v" +
            text_of(header.minimum_version) + "' first.");
        return;
    }
    const std::string installed = ReadUninstallText(key, "InstalledVersion");
    const std::string offered = text_of(header.model_version);
    if (!installed.empty() && installed != offered &&
        (compare_versions(installed, text_of(header.minimum_version)) < 0 ||
         compare_versions(installed, offered) > 0)) {
        failure_ = folders.ExpandPlaceholders("Wrong version! Cannot install 'v<MODEL_VERSION>'");
    }
}

std::string StartUp::OwnFolderIn(std::string chosen) const {
    // A folder that is open in the dialog comes with a backslash at its end.
    if (chosen.size() > 3 && chosen.ends_with('\\')) chosen.pop_back();
    const std::string usual = folders.ExpandPlaceholders(text_of(script.header().target_folder));
    const std::string own = usual.substr(std::min(usual.rfind('\\'), usual.size()));
    const bool is_ours = chosen.ends_with(own) || is_installed_in(chosen);
    return is_ours || !FindFolder(chosen) ? chosen : chosen + own;
}

// Refuses a second installation elsewhere, because the uninstaller knows only one.
std::string StartUp::CheckTarget(const std::string& path) const {
    const std::string installed =
        ReadUninstallText(text_of(script.header().uninstall_key), "InstalledPath");
    const bool renews =
        platform::compare_names(platform::to_utf16(path), platform::to_utf16(installed)) == 0;
    if (renews || !is_installed_in(installed)) return CheckTargetFolder(path);
    return folders.ExpandPlaceholders("<MODEL_NAME> is installed in " + installed +
                                      ". To have it elsewhere, remove it there first: settings "
                                      "and recordings stay.");
}

std::string OtherRecordersUser() {
    for (const std::string& process : platform::names_in("/proc")) {
        struct stat info;
        std::string name;
        std::getline(std::ifstream("/proc/" + process + "/comm"), name);
        if (name != "znkrostdsvr" || stat(("/proc/" + process).c_str(), &info) != 0) continue;
        const passwd* const user = info.st_uid == getuid() ? nullptr : getpwuid(info.st_uid);
        if (user) return user->pw_name;
    }
    return "";
}

std::string CheckTargetFolder(const std::string& path) {
    // A script's texts have room for a folder of this length, and a file name after it.
    constexpr size_t kLongest = 200;
    if (path.size() <= 3) {
        return "The program needs a folder. It cannot lie in the drive itself, such as C:\\ or "
               "D:\\.\n";
    }
    const auto is_name = [](std::string_view name) {
        constexpr std::string_view kAround = " \t.";
        return !name.empty() && kAround.find(name.front()) == kAround.npos &&
               kAround.find(name.back()) == kAround.npos &&
               name.find_first_of("\"*/:<>?|") == name.npos;
    };
    bool valid = path.size() <= kLongest && isalpha(static_cast<unsigned char>(path[0])) &&
                 path[1] == ':' && path[2] == '\\';
    for (size_t begin = 3; valid && begin <= path.size();) {
        const size_t end = std::min(path.find('\\', begin), path.size());
        valid = is_name(std::string_view(path).substr(begin, end - begin));
        begin = end + 1;
    }
    if (valid && !NativePath(path).empty()) return "";
    return "\"" + path + "\" is not a valid folder name.\n\nEnter another one.";
}

void TellFailure(std::string why, uint32_t flags) {
    fprintf(stderr, "%s\n", why.c_str());
    if (!(flags & kLogged)) return;
    std::ranges::replace(why, '\n', ' ');
    ZnLog log;
    log.SetDir(event_log_folder().c_str());
    log.out(kLogCritical, kLogSystem, u"[Setup] %s", platform::to_utf16(why));
}

void WriteResult(const char* text) {
    platform::replace_file(platform::native_path(kResultName), text);
}

}  // namespace zn
