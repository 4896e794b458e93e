// The small text files in the root in which the PC's owner says what the machine has and allows.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// The words of a line; quotes hold blanks together, also in the middle of a word.
std::vector<std::string> words_of(const std::string& line);

// Hands the words of each line to `take`, but for empty lines and comments. A file that is missing
// is made with `first_text`. A line that `take` refuses is told on the error output, once, by its
// number only: it may hold a password.
void read_owner_file(const std::string& name, std::string_view first_text,
                     const std::function<bool(const std::vector<std::string>& words)>& take);

}  // namespace platform
