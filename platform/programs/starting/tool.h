// Runs the system's own tools.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace platform {

// Returns what the tool printed, or nothing when it failed or hung for a minute. Its errors go to
// our error output, unless `tells_errors` is false.
std::optional<std::string> run_tool(std::vector<std::string> words, bool tells_errors = true);

}  // namespace platform
