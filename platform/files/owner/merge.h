// Makes one text of what the owner wrote and what was last understood of it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/files/owner/owner_file.h"

namespace platform {

// Stands in the copy, in front of lines that the file itself lacks.
constexpr std::string_view kKept = "# Until all lines above are understood:";

struct Merged {
    std::string text;
    std::vector<std::string> faults;  // as owner_file_faults() tells them
};

// Puts what the copy says in the place of lines that are not understood, or not confirmed.
Merged merge(const OwnerFile& file, const std::string& text, const std::string& copy);

}  // namespace platform
