// The folders of this PC for which scripts and data sets have placeholders.
#pragma once

#include <string>

#include "install/common/formats.h"

namespace zn {

// Paths with a drive letter. All but `target` are known from the start.
class FolderTable {
 public:
    explicit FolderTable(const ScriptHeader& script);

    // Replaces these placeholders, whose case counts:
    //   <TARGET_DIR> <TEMP_DIR>
    //   <COMPANY_NAME> <MODEL_NAME> <MODEL_VERSION> <MODEL_BUILDNUMBER>    of the script
    //   <ROOT_DRIVE> <WINDOW_DIR> <DESKTOP_DIR> <PROGRAMFILES_DIR>
    //   <STARTMENU_DIR> <STARTMENUPROGRAM_DIR> <STARTMENUSTARTUP_DIR> <SYSTEM_DIR>
    // A "<TARGET_DIR>" in the name of the target folder itself stays as it is. The folders of the
    // desktop and its menu are the user's own, so that an installation needs no further rights.
    std::string ExpandPlaceholders(std::string text) const;

    std::string target, temp, menu, startup, desktop;

 private:
    const ScriptHeader& script_;
};

}  // namespace zn
