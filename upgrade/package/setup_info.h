// "SetupInfo.txt", in which a package says what it installs:
//
//     TQM                          the OEM
//     1.0.3.0.20070930             the version and the build number
//     2007-09-30 12:00:00
//     MODEL=DVR16
//     TYPE=SERVER
#pragma once

#include <string>

namespace zn {

struct SetupInfo {
    std::u16string oem, version, date;
    int good_lines = 0;  // how many come before the first that is missing or wrong
};
constexpr int kSetupInfoLines = 5;

SetupInfo read_setup_info(const std::u16string& folder);

}  // namespace zn
