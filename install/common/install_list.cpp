#include "install/common/install_list.h"

#include <algorithm>
#include <fstream>
#include <set>
#include <sstream>

#include "install/common/formats.h"
#include "install/common/paths.h"
#include "platform/files/replace.h"

namespace zn {
namespace {

constexpr char kGap[] = "    ";

bool names_what_is_gone(const std::string& line) {
    const std::string file = std::string(kFileLine) + kGap;
    if (!line.starts_with(file)) return false;
    const std::string path = line.substr(file.size());
    return path.ends_with('\\') ? !FindFolder(FolderOf(path)) : !FindFile(path);
}

}  // namespace

void InstallList::SetFolder(const std::string& folder) {
    folder_ = folder;
    body_.clear();
}

void InstallList::add(const char* keyword, const std::string& what) {
    body_ += std::string(keyword) + kGap + what + '\n';
}

void InstallList::AddFile(std::string_view path) { add(kFileLine, std::string(path)); }
void InstallList::AddFolder(std::string_view path) { add(kFolderLine, std::string(path)); }

void InstallList::AddRegistry(std::string_view key, std::string_view value) {
    add(kRegistryLine, std::string(key) + '\\' + std::string(value));
}

bool InstallList::Save() const {
    const std::string path = NativePath(folder_ + '\\' + kListName);
    std::set<std::string> lines;
    std::istringstream body(body_);
    for (std::string line; std::getline(body, line);) lines.insert(line);
    std::ifstream old(path);
    for (std::string line; std::getline(old, line);) {
        if (line != kListFirstLine && !names_what_is_gone(line)) lines.insert(line);
    }
    std::vector<std::string> sorted(lines.begin(), lines.end());
    std::ranges::stable_sort(sorted, std::greater(), &std::string::size);
    std::string content = std::string(kListFirstLine) + '\n';
    for (const std::string& line : sorted) content += line + '\n';
    return !path.empty() && platform::replace_file(path, content);
}

}  // namespace zn
