#include "install/uninstall/removal.h"

#include <errno.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

#include "install/common/formats.h"
#include "install/common/paths.h"
#include "install/common/registry_path.h"
#include "install/common/stopped_programs.h"
#include "platform/files/entries.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/programs/versions/kept_version.h"
#include "platform/programs/versions/recorder_progress.h"
#include "platform/shell/boot_service.h"
#include "platform/text/trim.h"
#include "platform/text/utf.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

bool remove_file(const std::string& path) {
    return unlink(NativePath(path).c_str()) == 0 || errno == ENOENT;
}

void remove_folder(const std::string& path) { rmdir(NativePath(path).c_str()); }

// Removes a value, or a key with its values. A key with further keys below it stays.
bool remove_from_registry(const std::string& what) {
    const size_t end = what.rfind('\\');
    const auto path = ParseRegistryPath(what.substr(0, end));
    if (!path || end == what.npos) return true;
    const std::u16string value = platform::to_utf16(what.substr(end + 1));
    if (!value.empty()) return platform::remove_registry_value(path->root, path->key, value);
    platform::remove_registry_key(path->root, path->key);
    return true;
}

// Compares the folders themselves, because their paths may differ: when the user's home is a link,
// one path leads through it, but a program gets the path of its own folder without links.
bool is_same_folder(const std::string& native, const std::string& folder) {
    std::error_code error;
    return std::filesystem::equivalent(native, NativePath(folder), error);
}

// Removes the links that lead from the PC's program folder into `folder`. A product that was
// installed outside the program folder has made them.
void remove_links_to(const std::string& folder) {
    namespace fs = std::filesystem;
    const std::string programs = platform::native_path(platform::kProgramFolder);
    for (const std::string& name : platform::names_in(programs)) {
        std::error_code error;
        const fs::path target = fs::read_symlink(fs::path(programs) / name, error);
        if (!error && is_same_folder(target.parent_path(), folder))
            unlink((programs + '/' + name).c_str());
    }
}

// Ends the services and the upgrade agent. StoppedPrograms asks all programs to end, but the agent
// ignores that while it installs a version itself, so it gets a message of its own.
void end_services() {
    for (const char* service : {platform::kRecorderService, "zorvane-upgrade"}) {
        if (!platform::has_boot_service(service)) continue;
        platform::switch_off_boot_service(service);
        platform::forget_boot_service(service);
    }
    const platform::HWND agent = platform::find_window(u"Zorvane upgrade agent", nullptr);
    if (agent) platform::post_message(agent, platform::WM_CLOSE, 0, 0);
}

// Removes the agent's packages, the version that it has kept, and the result of an installation.
// They are neither settings nor recordings, which stay.
void remove_what_the_agent_left() {
    platform::forget_kept_version();
    std::error_code ignored;
    std::filesystem::remove(platform::native_path(kResultName), ignored);
    std::filesystem::remove_all(platform::native_path(u"Downloaded"), ignored);
}

}  // namespace

std::string FindProductName(const std::string& folder) {
    const auto products = ParseRegistryPath(kUninstallKey);
    for (const std::u16string& name : platform::registry_keys(products->root, products->key)) {
        const std::string key = platform::to_utf8(name);
        const std::string path = ReadUninstallText(key, "InstalledPath");
        if (!path.empty() && is_same_folder(NativePath(path), folder))
            return ReadUninstallText(key, "DisplayName");
    }
    return "";
}

Removal::Removal(const std::string& folder) : folder_(folder) {
    std::ifstream list(NativePath(folder + '\\' + kListName));
    for (std::string line; std::getline(list, line);) lines_.push_back(line);
    // Puts the product's uninstall entry at the end. The uninstaller finds the product by this
    // entry, so it must still be there when an interrupted removal is started again.
    std::ranges::stable_partition(
        lines_, [](const std::string& line) { return line.find(kUninstallKey) == line.npos; });
}

bool Removal::Run(const std::function<void(size_t done, const std::string& name)>& progress) {
    if (!has_list()) return false;
    end_services();
    const StoppedPrograms stopped;  // they do not start again, because their files will be gone
    remove_what_the_agent_left();
    bool all = true;
    for (size_t done = 0; done < lines_.size(); ++done) {
        all = RemoveEntry(lines_[done]) && all;
        progress(done + 1, name_);
    }
    // The list stays when something is left over, for another try.
    if (all) all = remove_file(folder_ + '\\' + kListName);
    remove_links_to(folder_);
    remove_folder(folder_);
    return all;
}

bool Removal::RemoveEntry(std::string line) {
    std::ranges::replace(line, '\t', ' ');
    line.resize(std::min(line.find("//"), line.size()));
    const std::string_view entry = platform::trimmed<char>(line, " \r");
    const std::string_view keyword = entry.substr(0, 4);
    const std::string what(platform::trimmed<char>(entry.substr(keyword.size()), " "));
    if (what.empty()) return true;
    if (keyword == kRegistryLine) return remove_from_registry(what);
    if (keyword == kFolderLine) {
        remove_folder(what);
    } else if (keyword == kFileLine && what.ends_with('\\')) {
        remove_folder(FolderOf(what));
    } else if (keyword == kFileLine) {
        name_ = what;
        return remove_file(what);
    }
    return true;
}

}  // namespace zn
