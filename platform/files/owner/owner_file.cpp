#include "platform/files/owner/owner_file.h"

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

#include "platform/files/owner/last_good.h"
#include "platform/files/owner/merge.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "platform/text/format.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

// Nothing when the file can't be opened; errno then says why.
std::optional<std::string> content_of(const std::string& path) {
    std::ifstream file(path);
    if (!file) return {};
    std::ostringstream text;
    text << file.rdbuf();
    // Editors of other systems mark UTF-8 at its beginning.
    constexpr std::string_view kMark = "\xEF\xBB\xBF";
    return text.str().substr(text.view().starts_with(kMark) ? kMark.size() : 0);
}

bool is_blank(const std::string& text) { return text.find_first_not_of(" \t\r\f\n") == text.npos; }

// A disk that lost a block fills it with zeros, or with what another file had there.
bool is_text(const std::string& text) {
    return std::ranges::none_of(text, [](unsigned char c) {
        return c == 0x7F || (c < ' ' && c != '\n' &&
                             std::string_view(kBlanks).find(c) == std::string_view::npos);
    });
}

// Whether these last lines of the copy would be missed. A line that was never understood is no
// loss: its owner has been told to correct it, and may as well delete it.
bool is_loss(const OwnerFile& file, const std::string& rest) {
    return !rest.starts_with(kKept) &&
           std::ranges::any_of(lines_of(rest), [&](const std::string& line) {
               return says_something(line) && file.read_line(line).wrong.empty();
           });
}

// Whether the file was cut off within its last line. That line then has no line end, and a line of
// the copy begins with it and goes on. If only the line end is missing, the copy begins with the
// whole text, and further lines follow.
bool is_cut(const OwnerFile& file, const std::string& text, const std::string& copy) {
    const std::string last = text.substr(text.rfind('\n') + 1);
    if (last.empty()) return false;
    const size_t end = copy.starts_with(text) ? copy.find('\n', text.size()) : copy.npos;
    return (end != copy.npos && is_loss(file, copy.substr(end + 1))) ||
           std::ranges::any_of(lines_of(copy), [&](const std::string& line) {
               return line.starts_with(last) && !is_blank(line.substr(last.size()));
           });
}

// Whether `text` is the copy, cut off after a whole line.
bool lacks_end(const OwnerFile& file, const std::string& text, const std::string& copy) {
    return text.ends_with('\n') && copy.starts_with(text) &&
           is_loss(file, copy.substr(text.size()));
}

// What the owner adds at the end of the file to confirm that he has shortened it himself: "an empty
// line" or, when the copy goes on with two empty lines, "3 empty lines". With one more than the
// copy has there, the file no longer counts as cut off.
std::string confirmation(const std::string& text, const std::string& copy) {
    int lines = 1;
    if (copy.starts_with(text)) {
        const std::vector<std::string> rest = lines_of(copy.substr(text.size()));
        lines += std::ranges::find_if_not(rest, is_blank) - rest.begin();
    }
    return lines == 1 ? "an empty line" : format("%d empty lines", lines);
}

// The file and its copy as they are on the disk.
struct State {
    std::optional<std::string> text, copy;
    std::string damage;         // why the copy takes the place of the whole file
    bool may_be_meant = false;  // the owner may have taken out the rest himself
    bool unknown = false;       // too many files are open, or memory is short
};

State state_of(const OwnerFile& file) {
    State state;
    // Reads the copy first. If the file came first, another program might make both in between, and
    // the file would seem to have been lost.
    state.copy = content_of(last_good_copy(file));
    const bool is_new = !state.copy && errno == ENOENT;
    state.text = content_of(path_of(file));
    if (!state.text && errno == ENOENT && is_new) {
        // Does nothing when another program was faster.
        create_file(path_of(file), file.first_text);
        state.text = content_of(path_of(file));
    }
    if (!state.text) {
        state.unknown = errno == EMFILE || errno == ENFILE || errno == ENOMEM;
        state.damage = errno == ENOENT ? "is missing" : "cannot be read";
    } else if (is_blank(*state.text)) {
        state.damage = "is empty (if you mean that, write a \"#\" into it)";
    } else if (!is_text(*state.text)) {
        state.damage = "is damaged: it is no text any more";
    } else if (state.copy && is_cut(file, *state.text, *state.copy)) {
        state.damage = format("ends in the middle of line %d", int(lines_of(*state.text).size()));
        state.may_be_meant = true;
    } else if (file.recording_needs_it && state.copy && lacks_end(file, *state.text, *state.copy)) {
        state.damage = format("ends with line %d, but had more lines before",
                              int(lines_of(*state.text).size()));
        state.may_be_meant = true;
    }
    return state;
}

std::string whole_fault(const OwnerFile& file, const std::string& what, bool has_copy) {
    const std::string path = path_of(file), known = "\"" + path + "\" " + what + ". ";
    const std::string holds = has_copy ? "its last good copy is used. " : "";
    if (what == "cannot be read") {  // mostly because somebody has started the recorder with sudo
        const passwd* const user = getpwuid(geteuid());
        return known + holds + "give it back to the recorder: sudo chown -R " +
               (user ? user->pw_name : "USER") + " \"" + root_folder() + '"';
    }
    if (!has_copy) return known;
    return known + holds + "to restore the file: cp \"" + last_good_copy(file) + "\" \"" + path +
           '"';
}

// The copy, for use in the place of the whole file: without the lines that let others in.
std::optional<std::string> with_doors_shut(const OwnerFile& file,
                                           const std::optional<std::string>& copy) {
    if (!copy) return {};
    std::string shut;
    for (const std::string& line : lines_of(*copy)) {
        if (!says_something(line) || !file.read_line(line).opens_door) shut += line + '\n';
    }
    return shut;
}

std::atomic<bool> somebody_asks_for_faults = false;

struct KnownFaults {
    std::mutex lock;  // guards the others
    std::map<const OwnerFile*, std::vector<std::string>> of_file;
    std::set<std::string> printed;
};

KnownFaults& known_faults() {
    static KnownFaults& known = *new KnownFaults;
    return known;
}

void note_faults(const OwnerFile& file, const std::vector<std::string>& faults) {
    KnownFaults& known = known_faults();
    const std::lock_guard guard(known.lock);
    known.of_file[&file] = faults;
    if (somebody_asks_for_faults) return;
    for (const std::string& fault : faults) {
        if (known.printed.insert(fault).second) fprintf(stderr, "%s\n", fault.c_str());
    }
}

}  // namespace

std::string path_of(const OwnerFile& file) { return root_folder() + '/' + file.name; }
std::string last_good_copy(const OwnerFile& file) { return last_good_copy(file.name); }

std::optional<std::string> read_owner_file(const OwnerFile& file) {
    const State state = state_of(file);
    if (state.unknown) return {};
    if (!state.damage.empty()) {
        std::string fault = whole_fault(file, state.damage, state.copy.has_value());
        if (!state.copy && state.text)
            fault += "correct the file, or delete it: then a new one is made.";
        if (state.may_be_meant) {
            fault += ". if you deleted the rest yourself, add " +
                     confirmation(*state.text, *state.copy) + " at the end";
        }
        note_faults(file, {fault});
        return with_doors_shut(file, state.copy);
    }
    const Merged merged = merge(file, *state.text, state.copy.value_or(""));
    const std::string why_not =
        file.why_not ? file.why_not(merged.text, state.copy.value_or("")) : "";
    if (why_not.empty()) {
        if (merged.text != state.copy) keep_last_good(file.name, merged.text);
        note_faults(file, merged.faults);
        return merged.text;
    }
    const bool copy_holds = state.copy && file.why_not(*state.copy, *state.copy).empty();
    std::vector<std::string> faults = merged.faults;
    faults.push_back(whole_fault(file, why_not, copy_holds));
    note_faults(file, faults);
    return copy_holds ? with_doors_shut(file, state.copy) : merged.text;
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
    const auto keep = [&] { return new_copy == copy || keep_last_good(file.name, new_copy); };
    // An undamaged file is written before its copy. Otherwise a program that reads between the two
    // writes would find the new copy beside the old file, take the file's old text for a change by
    // its owner, and undo our change in the copy.
    //
    // A file that was cut off must still look cut off afterwards. Otherwise the lines that it lacks
    // would count as deleted by its owner. So its copy is written first, and the file only if that
    // succeeds and the file's new text is the beginning of the new copy.
    const bool is_whole = state.damage.empty(), kept = is_whole || keep();
    if (!kept || (!is_whole && !state.may_be_meant)) return kept;
    const std::string text = change(*state.text);
    if (!is_whole && !new_copy.starts_with(text)) return kept;
    const bool written = text == *state.text || replace_file(path_of(file), text);
    return (!is_whole || keep()) && written;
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
    std::vector<std::string> all;
    const std::lock_guard guard(known.lock);
    for (const auto& [file, faults] : known.of_file) {
        all.insert(all.end(), faults.begin(), faults.end());
    }
    return all;
}

}  // namespace platform
