#include "platform/files/owner_file.h"

#include <stdio.h>

#include <fstream>
#include <mutex>
#include <set>

#include "platform/files/replace.h"
#include "platform/files/root.h"

namespace platform {
namespace {

void tell_once(const std::string& path, int number, const std::string& line) {
    static std::mutex mutex;  // guards `told`
    static std::set<std::string> told;
    std::lock_guard lock(mutex);
    if (told.insert(path + '\n' + line).second) {
        fprintf(stderr, "%s, line %d: not understood, and left out\n", path.c_str(), number);
    }
}

}  // namespace

std::vector<std::string> words_of(const std::string& line) {
    std::vector<std::string> words;
    std::string word;
    bool quoted = false, begun = false;
    for (const char c : line + ' ') {
        if (c == '"') {
            quoted = !quoted;
            begun = true;
        } else if (quoted || (c != ' ' && c != '\t' && c != '\r')) {
            word += c;
            begun = true;
        } else if (begun) {
            words.push_back(std::move(word));
            word.clear();
            begun = false;
        }
    }
    return words;
}

void read_owner_file(const std::string& name, std::string_view first_text,
                     const std::function<bool(const std::vector<std::string>& words)>& take) {
    const std::string path = root_folder() + '/' + name;
    std::ifstream file(path);
    if (!file) {
        create_file(path, first_text);
        file.open(path);
    }
    int number = 0;
    for (std::string line; std::getline(file, line);) {
        ++number;
        const std::vector<std::string> words = words_of(line);
        if (words.empty() || words[0].starts_with('#')) continue;
        if (!take(words)) tell_once(path, number, line);
    }
}

}  // namespace platform
