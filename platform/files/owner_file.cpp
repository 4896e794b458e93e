#include "platform/files/owner_file.h"

#include <errno.h>
#include <pwd.h>
#include <stdio.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <map>
#include <mutex>
#include <set>
#include <sstream>

#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/text/format.h"
#include "platform/text/trim.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

using Sentences = std::vector<std::string>;

std::string path_of(const OwnerFile& file) { return root_folder() + '/' + file.name; }
std::string copy_folder() { return root_folder() + "/last-good"; }
std::string copy_path(const OwnerFile& file) { return copy_folder() + '/' + file.name; }

// None, and errno, when it can't be opened.
std::optional<std::string> content_of(const std::string& path) {
    std::ifstream file(path);
    if (!file) return {};
    std::ostringstream text;
    text << file.rdbuf();
    // Editors of other systems mark UTF-8 at its beginning.
    constexpr std::string_view kMark = "\xEF\xBB\xBF";
    return text.str().substr(text.view().starts_with(kMark) ? kMark.size() : 0);
}

std::vector<std::string> lines_of(const std::string& text) {
    std::vector<std::string> lines;
    std::istringstream rest(text);
    for (std::string line; std::getline(rest, line);) lines.push_back(line);
    return lines;
}

constexpr char kBlanks[] = " \t\r\f";

bool says_something(const std::string& line) {
    const std::string_view text = trimmed(line, kBlanks);
    return !text.empty() && text[0] != '#';
}

bool is_blank(const std::string& text) { return text.find_first_not_of(" \t\r\f\n") == text.npos; }

// A disk that lost a block fills it with zeros, or with what another file had there.
bool is_text(const std::string& text) {
    return std::ranges::none_of(text, [](unsigned char c) {
        return c == 0x7F || (c < ' ' && c != '\n' &&
                             std::string_view(kBlanks).find(c) == std::string_view::npos);
    });
}

// Whether nothing ends the last line, and it is the beginning of one in the copy, or all that is
// there is the beginning of the copy.
bool is_cut(const std::string& text, const std::string& copy) {
    const std::string last = text.substr(text.rfind('\n') + 1);
    if (last.empty()) return false;
    const auto begins = [](const std::string& whole, const std::string& part) {
        return whole.starts_with(part) && !is_blank(whole.substr(part.size()));
    };
    return begins(copy, text) || std::ranges::any_of(lines_of(copy), [&](const std::string& line) {
               return begins(line, last);
           });
}

// Whoever owns the root must be able to read it, also when somebody has started this program with
// sudo.
bool give_to_owner(const std::string& path) {
    struct stat root;
    return geteuid() != 0 || (stat(root_folder().c_str(), &root) == 0 &&
                              lchown(path.c_str(), root.st_uid, root.st_gid) == 0);
}

// The file and its copy as they lie there.
struct State {
    std::optional<std::string> text, copy;
    std::string damage;    // why the copy takes the place of the whole file
    bool unknown = false;  // this program has too many files open
};

State state_of(const OwnerFile& file) {
    State state;
    // The copy first: a file that is missing beside one has been there.
    state.copy = content_of(copy_path(file));
    const bool is_new = !state.copy && errno == ENOENT;
    state.text = content_of(path_of(file));
    if (!state.text && errno == ENOENT && is_new) {
        // Unless another program was faster.
        if (create_file(path_of(file), file.first_text)) give_to_owner(path_of(file));
        state.text = content_of(path_of(file));
    }
    if (!state.text) {
        state.unknown = errno == EMFILE || errno == ENFILE || errno == ENOMEM;
        state.damage = errno == ENOENT ? "is missing" : "cannot be read";
    } else if (is_blank(*state.text)) {
        state.damage = "is empty";
    } else if (!is_text(*state.text)) {
        state.damage = "is damaged and no text any more";
    } else if (state.copy && is_cut(*state.text, *state.copy)) {
        state.damage = format("ends in the middle of line %d", int(lines_of(*state.text).size()));
    }
    return state;
}

bool keep_copy(const OwnerFile& file, const std::string& text) {
    make_folders(copy_folder());
    give_to_owner(copy_folder());
    return replace_file(copy_path(file), text) && give_to_owner(copy_path(file));
}

std::string whole_fault(const OwnerFile& file, const std::string& what, bool has_copy) {
    const std::string path = path_of(file), known = "\"" + path + "\" " + what + ". ";
    const std::string holds = has_copy ? "its last good copy holds. " : "";
    if (what == "cannot be read") {  // mostly because somebody has started the recorder with sudo
        const passwd* const user = getpwuid(geteuid());
        return known + holds + "give it back to the recorder: sudo chown -R " +
               (user ? user->pw_name : "USER") + " \"" + root_folder() + '"';
    }
    if (!has_copy) return known;
    return known + holds + "to have that back: cp \"" + copy_path(file) + "\" \"" + path + '"';
}

// What holds of the copy when it takes the place of the whole file.
std::optional<std::string> with_doors_shut(const OwnerFile& file,
                                           const std::optional<std::string>& copy) {
    if (!copy) return {};
    std::string shut;
    for (const std::string& line : lines_of(*copy)) {
        if (!says_something(line) || !file.read_line(line).opens_door) shut += line + '\n';
    }
    return shut;
}

// Puts what the copy says in the place of lines that are not understood.
class Merge {
 public:
    Merge(const OwnerFile& file, const State& state) : file_(file) {
        for (const std::string& line : lines_of(state.copy.value_or(""))) remember(line);
        for (const std::string& line : lines_of(*state.text)) add(line);
        keep_missing();
        if (further_) faults_.back() += format(" %d more lines are not understood.", further_);
    }

    const std::string& text() const { return text_; }
    const Sentences& faults() const { return faults_; }

 private:
    // In the copy, in front of lines that the file itself lacks.
    static constexpr std::string_view kKept = "# Until all lines above are understood:";

    struct Known {
        std::string line;
        bool kept;
    };

    OwnerLine read(const std::string& line) const {
        return says_something(line) ? file_.read_line(line) : OwnerLine{};
    }

    void remember(const std::string& line) {
        const OwnerLine sense = read(line);
        remembers_kept_ |= line == kKept;
        if (!sense.wrong.empty()) {
            old_riddles_.insert(line);
        } else if (!sense.subject.empty() && !sense.opens_door) {
            known_.emplace(sense.subject, Known{line, remembers_kept_});
        }
    }

    void add(const std::string& line) {
        const OwnerLine sense = read(line);
        const auto known = known_.find(sense.subject);
        const bool is_wrong = !sense.wrong.empty(), is_riddle = is_wrong && sense.subject.empty();
        const bool is_replaced = is_wrong && known != known_.end();
        ++number_;
        text_ += (is_replaced ? known->second.line : line) + '\n';
        has_riddle_ |= is_riddle;
        has_new_riddle_ |= is_riddle && !old_riddles_.contains(line);
        if (is_wrong) {
            tell(sense.wrong + " is not understood. " +
                 (is_replaced || is_riddle ? "until it is right, what was there before goes on."
                                           : "it does not count until it is right."));
        }
        if (sense.subject.empty()) return;
        const int before = line_of_.emplace(sense.subject, number_).first->second;
        if (before != number_) {
            tell(format("line %d is about the same. take one of them out.", before));
        }
    }

    // A line of which nobody knows what it is about may be any of those that went when it came.
    // What is taken out later is out.
    void keep_missing() {
        std::string kept;
        for (const auto& [subject, known] : known_) {
            const bool may_be_meant = has_new_riddle_ || (has_riddle_ && known.kept);
            if (may_be_meant && !line_of_.contains(subject)) kept += known.line + '\n';
        }
        if (!kept.empty()) text_ += std::string(kKept) + '\n' + kept;
    }

    void tell(const std::string& what) {
        constexpr size_t kMost = 5;  // a line of its own in the log
        if (faults_.size() == kMost) {
            ++further_;
            return;
        }
        faults_.push_back(format("\"%hs\", line %d: ", path_of(file_), number_) + what);
    }

    const OwnerFile& file_;
    std::map<std::string, Known> known_;  // the lines of the copy by their subjects
    std::set<std::string> old_riddles_;
    std::map<std::string, int> line_of_;
    bool remembers_kept_ = false, has_riddle_ = false, has_new_riddle_ = false;
    int number_ = 0, further_ = 0;
    std::string text_;
    Sentences faults_;
};

std::atomic<bool> somebody_asks_for_faults = false;

struct KnownFaults {
    std::mutex lock;  // guards the others
    std::map<const OwnerFile*, Sentences> of_file;
    std::set<std::string> printed;
};

KnownFaults& known_faults() {
    static KnownFaults& known = *new KnownFaults;
    return known;
}

void note_faults(const OwnerFile& file, const Sentences& faults) {
    KnownFaults& known = known_faults();
    const std::lock_guard guard(known.lock);
    known.of_file[&file] = faults;
    if (somebody_asks_for_faults) return;
    for (const std::string& fault : faults) {
        if (known.printed.insert(fault).second) fprintf(stderr, "%s\n", fault.c_str());
    }
}

}  // namespace

std::optional<std::string> read_owner_file(const OwnerFile& file) {
    const State state = state_of(file);
    if (state.unknown) return {};
    if (!state.damage.empty()) {
        std::string fault = whole_fault(file, state.damage, state.copy.has_value());
        if (!state.copy && state.text) fault += "correct it, or delete it: then it is made anew.";
        note_faults(file, {fault});
        return with_doors_shut(file, state.copy);
    }
    const Merge merge(file, state);
    const std::string why_not = file.why_not ? file.why_not(merge.text()) : "";
    if (why_not.empty()) {
        if (merge.text() != state.copy) keep_copy(file, merge.text());
        note_faults(file, merge.faults());
        return merge.text();
    }
    const bool copy_holds = state.copy && file.why_not(*state.copy).empty();
    Sentences faults = merge.faults();
    faults.push_back(whole_fault(file, why_not, copy_holds));
    note_faults(file, faults);
    return copy_holds ? with_doors_shut(file, state.copy) : merge.text();
}

void read_owner_file(const OwnerFile& file,
                     const std::function<void(const std::vector<std::string>& words)>& take) {
    for (const std::string& line : lines_of(read_owner_file(file).value_or(""))) {
        if (says_something(line)) take(words_of(line));
    }
}

bool edit_owner_file(const OwnerFile& file,
                     const std::function<std::string(const std::string& text)>& change) {
    const State state = state_of(file);
    if (state.unknown) return false;
    const std::string copy = state.copy.value_or(""), new_copy = change(copy);
    const bool kept = new_copy == copy || keep_copy(file, new_copy);
    if (!state.damage.empty()) return kept;
    const std::string text = change(*state.text);
    return text == *state.text ||
           (replace_file(path_of(file), text) && give_to_owner(path_of(file)));
}

std::vector<std::string> owner_file_faults() {
    somebody_asks_for_faults = true;
    KnownFaults& known = known_faults();
    std::vector<const OwnerFile*> files;
    {
        const std::lock_guard guard(known.lock);
        for (const auto& [file, faults] : known.of_file) files.push_back(file);
    }
    for (const OwnerFile* file : files) read_owner_file(*file);
    Sentences all;
    const std::lock_guard guard(known.lock);
    for (const auto& [file, faults] : known.of_file) {
        all.insert(all.end(), faults.begin(), faults.end());
    }
    return all;
}

std::vector<std::string> words_of(const std::string& line) {
    std::vector<std::string> words;
    std::string word;
    bool is_quoted = false, begun = false;
    for (const char c : line + ' ') {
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
    return words;
}

std::string as_shown(std::string_view word) {
    constexpr size_t kMost = 40;
    const std::string_view shown = cut_utf8(word, kMost);
    return '"' + std::string(shown) + (shown.size() < word.size() ? "…\"" : "\"");
}

}  // namespace platform
