// Saves the recorder's settings in a folder, such as on a USB drive, and loads them from there.
// Needs no window.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "config/records/network.h"
#include "config/records/system.h"

namespace zn {

// The settings of one page. A user chooses which parts to copy, among those that he has the right
// to.
struct SettingsPart {
    const char16_t* category;  // the text of the page's main tab
    const char16_t* text;      // the text of the page
    int right;
    std::vector<int> types;  // of its records
};
std::span<const SettingsPart> settings_parts();  // the parts of a category follow each other

using SettingsParts = std::vector<const SettingsPart*>;

// save_settings() and load_settings() return the parts of which something was missing, damaged or
// refused. All the rest is copied.
SettingsParts save_settings(const std::u16string& folder, const SettingsParts& parts);

// What load_settings() leaves to its caller, who does it after the last call.
struct AfterLoading {
    bool restarts = false;                   // the recorder must restart to take what was loaded
    std::u16string language;                 // for all programs of the PC; empty: as it is
    std::optional<cfgSET_SYSTEM> retention;  // not saved yet: it deletes recordings
    std::optional<cfgSET_NETINFO> network;   // not saved yet: it gives the PC another address
};
// This PC keeps its address, unless its owner lets the suite set the network.
SettingsParts load_settings(const std::u16string& folder, const SettingsParts& parts,
                            AfterLoading& after);

}  // namespace zn
