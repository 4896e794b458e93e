// Does what a script asks for besides copying: starts programs, renames the main module, writes
// registry values, makes links for the desktop, and makes the entry by which the product is
// removed.
#pragma once

#include <string>

#include "install/common/folder_table.h"
#include "install/common/install_list.h"
#include "install/setup/data/install_script.h"

namespace zn {

class InstallActions {
 public:
    // The actions note what they make in `list`, for the uninstaller.
    InstallActions(const InstallScript& script, const FolderTable& folders, InstallList& list)
        : script_(script), folders_(folders), list_(list) {}

    // Return 0 when an action fails; error() then tells why the first one did.
    int RunPreCopyPrograms();
    int RunPostCopy();
    const std::string& error() const { return error_; }

 private:
    int move_main_module();
    int make_entries();
    int MakeShortcut(const ShortcutEntry& entry);
    int WriteRegistryEntry(const RegistryEntry& entry, bool always_list_key);
    int StartProgram(const ProgramEntry& entry);
    int start_programs(bool before_copy);
    int write_uninstall_entry();
    int fail(const std::string& reason);

    const InstallScript& script_;
    const FolderTable& folders_;
    InstallList& list_;
    std::string error_;
};

}  // namespace zn
