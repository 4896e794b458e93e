// Merges a file that the owner wrote with its last good copy (see owner_file.h).
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/files/owner/owner_file.h"

namespace platform {

// This line stands in the merged text above lines that only the copy still has.
constexpr std::string_view kKept = "# Until all lines above are understood:";

struct Merged {
    std::string text;
    std::vector<std::string> faults;  // as owner_file_faults() tells them
};

// Returns `text`, with the copy's lines in place of those that are not understood, or that the
// owner has yet to confirm.
Merged merge(const OwnerFile& file, const std::string& text, const std::string& copy);

}  // namespace platform
