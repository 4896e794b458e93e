#include "platform/files/owner/lines.h"

#include <sstream>

#include "platform/text/trim.h"
#include "platform/text/utf.h"

namespace platform {

std::vector<std::string> lines_of(const std::string& text) {
    std::vector<std::string> lines;
    std::istringstream rest(text);
    for (std::string line; std::getline(rest, line);) lines.push_back(line);
    return lines;
}

bool says_something(const std::string& line) {
    const std::string_view text = trimmed(line, kBlanks);
    return !text.empty() && text[0] != '#';
}

std::vector<std::string> words_of(const std::string& line) {
    std::vector<std::string> words;
    std::string word;
    bool is_quoted = false, begun = false;
    for (const char c : line) {
        if (c == '"') {
            is_quoted = !is_quoted;
            begun = true;
        } else if (is_quoted || (c != ' ' && c != '\t' && c != '\r')) {
            word += c;
            begun = true;
        } else if (begun) {
            words.push_back(std::move(word));
            word.clear();
            begun = false;
        }
    }
    if (begun) words.push_back(std::move(word));  // even when its quotes are not closed
    return words;
}

std::string as_shown(std::string_view word) {
    constexpr size_t kMost = 40;
    const std::string_view shown = cut_utf8(word, kMost);
    return '"' + std::string(shown) + (shown.size() < word.size() ? "…\"" : "\"");
}

}  // namespace platform
