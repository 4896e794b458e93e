// The recorder's settings in a folder, such as on a USB drive, and back from there. Needs no
// window.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "config/records/network.h"
#include "config/records/system.h"

namespace zn {

// What can be copied by itself: the settings of one page, for whoever has its right.
struct SettingsPart {
    const char16_t* category;  // the texts of its main tab and its own
    const char16_t* text;
    int right;
    std::vector<int> types;  // of its records
};
std::span<const SettingsPart> settings_parts();  // those of a category follow each other

using SettingsParts = std::vector<const SettingsPart*>;

// Both answer the parts of which something was missing, damaged or refused. The rest is done.
SettingsParts save_settings(const std::u16string& folder, const SettingsParts& parts);

// What has to wait until nothing more is loaded.
struct AfterLoading {
    bool restarts = false;                   // the recorder must, to take what was loaded
    std::u16string language;                 // for all programs of the PC; empty: as it is
    std::optional<cfgSET_SYSTEM> retention;  // not saved yet: it deletes recordings
    std::optional<cfgSET_NETINFO> network;   // not saved yet: it moves the recorder's PC
};
// Unless its owner lets the suite set the network, this PC keeps its address.
SettingsParts load_settings(const std::u16string& folder, const SettingsParts& parts,
                            AfterLoading& after);

}  // namespace zn
