// The lines and words of the text files that the PC's owner writes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

constexpr char kBlanks[] = " \t\r\f";

std::vector<std::string> lines_of(const std::string& text);
// Whether the line is neither empty nor a comment.
bool says_something(const std::string& line);

// The words of a line, at least one if it says something. Blanks between quotes belong to the word,
// also when the quotes begin in its middle.
std::vector<std::string> words_of(const std::string& line);
// The word in quotes for the event log, shortened if it is long.
std::string as_shown(std::string_view word);

}  // namespace platform
