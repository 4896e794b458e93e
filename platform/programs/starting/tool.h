// Tools of the system, for what it does best itself.
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace platform {

// What the tool printed; none when it failed, or hung for a minute. Its errors go to ours, unless
// failing is no news.
std::optional<std::string> run_tool(std::vector<std::string> words, bool tells_errors = true);

}  // namespace platform
