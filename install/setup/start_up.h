// How an installation begins: what the command line asks for, what the set is, and where it goes.
#pragma once

#include <string>
#include <string_view>

#include "install/common/folder_table.h"
#include "install/setup/data/install_script.h"

namespace zn {

// What the command line asks for.
enum InstallFlags : uint32_t {
    // "/a": asks only for missing files, and replaces an installed copy where it lies.
    kAutomatic = 1,
    // "/p": reads everything, and installs nothing. The programs that a script starts before the
    // copying run all the same, because an installation fails when one of them cannot be started.
    kProbe = 2,
    kSilent = 8,   // "/s": shows no window and no progress, and asks for no missing file
    kLogged = 16,  // "/l": leaves the result in "installerror.txt"
};
// Switches may stand in any order and case, and also together in one word.
uint32_t GetFlags(std::string_view command_line);

class StartUp {
 public:
    // Prepares to install the set in this folder. failure() is "" when it can be installed,
    // and otherwise says why not.
    StartUp(const std::string& set_folder, uint32_t flags);
    const std::string& failure() const { return failure_; }
    // Where the programs go when the owner chooses this folder. One that is there already gets a
    // folder for them: they must not lie among his files, because each new version exchanges their
    // folder for another one.
    std::string OwnFolderIn(std::string chosen) const;
    // Whether the owner may choose this folder: "", or why not.
    std::string CheckTarget(const std::string& path) const;

    const std::string set_folder;
    const uint32_t flags;
    InstallScript script;
    FolderTable folders;

 private:
    void find_installed_copy();

    std::string failure_;
};

// Another user of this machine whose recorder runs; "" when there is none.
std::string OtherRecordersUser();

// "" for a folder that a product can be installed into, otherwise one or more lines that say why
// not.
std::string CheckTargetFolder(const std::string& path);

// Prints the reason on the terminal. With kLogged it also goes into the event log, because the
// program that has started the installer may have no terminal.
void TellFailure(std::string why, uint32_t flags);

// Leaves "Success" or "Error" in the program folder for the program that has started the installer.
void WriteResult(const char* text);

}  // namespace zn
