#include "common/program/module_path.h"

#include <unistd.h>

#include <climits>

#include "platform/files/path_parts.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

// When the suite isn't installed, the programs in the program folder are only links to the built
// ones. So every program counts as lying in the program folder, wherever its file is.
using platform::kProgramFolder;

std::u16string read_program_name() {
    char path[PATH_MAX];
    const ssize_t length = readlink("/proc/self/exe", path, sizeof path);
    std::string name = platform::name_of(std::string(path, length > 0 ? length : 0));
    // The system's mark for a running program whose file was replaced, as by an upgrade.
    constexpr std::string_view kReplaced = " (deleted)";
    if (name.ends_with(kReplaced)) name.resize(name.size() - kReplaced.size());
    return platform::to_utf16(name);
}

const std::u16string& program_name() {
    static const std::u16string name = read_program_name();
    return name;
}

std::u16string& working_folder() {
    static std::u16string folder = kProgramFolder;
    return folder;
}

void copy(char16_t* buffer, int size, std::u16string_view text) {
    if (buffer && size > 0) buffer[text.copy(buffer, size - 1)] = 0;
}

}  // namespace

void GetModulePath(ZnStringW& path) { path.format(u"%s\\%s", kProgramFolder, program_name()); }
void GetModuleDir(ZnStringW& folder) { folder = kProgramFolder; }
void GetModuleFileNameW(ZnStringW& name) { name = program_name(); }

void GetModulePath(char16_t* buffer, int size) {
    ZnStringW path;
    GetModulePath(path);
    copy(buffer, size, path.str());
}
void GetModuleDir(char16_t* buffer, int size) { copy(buffer, size, kProgramFolder); }
void GetModuleFileNameW(char16_t* buffer, int size) { copy(buffer, size, program_name()); }

void SetWorkingDir(const char16_t* folder) { working_folder() = *folder ? folder : kProgramFolder; }
void GetWorkingDir(ZnStringW& folder) { folder = working_folder(); }
int GetWorkingDir(char16_t* buffer, int size) {
    if (static_cast<int>(working_folder().size()) >= size) return 0;
    copy(buffer, size, working_folder());
    return 1;
}

}  // namespace zn
