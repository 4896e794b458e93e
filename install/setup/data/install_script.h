// The scripts of an installation: "setup.inf" beside the installer, and "Data.inf" of the added
// set, a second set of files that some installations have.
#pragma once

#include <string>
#include <string_view>

#include "install/common/formats.h"

namespace zn {

class InstallScript {
 public:
    enum Slot { kSetup, kAdded };

    // Reads the whole script, so that a damaged one is found before any file is installed. Returns
    // 0 and leaves the slot empty when the script is missing or damaged.
    int Load(Slot slot, const std::string& folder);

    const ScriptHeader& header() const { return parts_[kSetup].header; }
    // The setup's part, then the added set's part.
    const ScriptPart (&parts() const)[2] { return parts_; }
    bool has_option(std::string_view option) const;

    std::string added_version;  // of the added set; the data reader fills it

 private:
    ScriptPart parts_[2];
};

}  // namespace zn
