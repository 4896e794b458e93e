#include "platform/files/owner/merge.h"

#include <map>
#include <set>

#include "platform/text/format.h"

namespace platform {
namespace {

class Merge {
 public:
    Merge(const OwnerFile& file, const std::string& text, const std::string& copy) : file_(file) {
        for (const std::string& line : lines_of(copy)) remember(line);
        for (const std::string& line : lines_of(text)) add(line);
        keep_missing();
        if (further_) merged_.faults.back() += format(" %d more lines are wrong.", further_);
    }

    const Merged& merged() const { return merged_; }

 private:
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
        std::string doubt, holds = is_replaced ? known->second.line : line;
        const bool is_changed = known != known_.end() && known->second.line != line;
        if (file_.weigh && !is_wrong && is_changed) {
            holds = file_.weigh(line, known->second.line, doubt);
        }
        if (!doubt.empty()) tell(doubt);
        merged_.text += holds + '\n';
        has_riddle_ |= is_riddle;
        has_new_riddle_ |= is_riddle && !old_riddles_.contains(line);
        if (is_wrong) {
            tell(sense.wrong + " is not understood. correct it. until then, " +
                 (is_replaced || is_riddle ? "what was there before is used."
                                           : "the line is ignored."));
        }
        if (sense.subject.empty()) return;
        const int before = line_of_.emplace(sense.subject, number_).first->second;
        if (before != number_) {
            tell(format("line %d is about the same. delete one of the two lines.", before));
        }
    }

    // When the owner mistypes "E: fixed e" as "E; fixed e", we can't tell which drive he means. So
    // all lines that vanished in the same edit still hold until he has corrected the mistyped one.
    // Lines that vanish in a later edit don't.
    void keep_missing() {
        std::string kept;
        for (const auto& [subject, known] : known_) {
            const bool may_be_meant = has_new_riddle_ || (has_riddle_ && known.kept);
            if (may_be_meant && !line_of_.contains(subject)) kept += known.line + '\n';
        }
        if (!kept.empty()) merged_.text += std::string(kKept) + '\n' + kept;
    }

    void tell(const std::string& what) {
        constexpr size_t kMost = 5;  // each takes a line of the log
        if (merged_.faults.size() == kMost) {
            ++further_;
            return;
        }
        merged_.faults.push_back(format("\"%hs\", line %d: ", path_of(file_), number_) + what);
    }

    const OwnerFile& file_;
    std::map<std::string, Known> known_;  // the lines of the copy by their subjects
    std::set<std::string> old_riddles_;
    std::map<std::string, int> line_of_;
    bool remembers_kept_ = false, has_riddle_ = false, has_new_riddle_ = false;
    int number_ = 0, further_ = 0;
    Merged merged_;
};

}  // namespace

Merged merge(const OwnerFile& file, const std::string& text, const std::string& copy) {
    return Merge(file, text, copy).merged();
}

}  // namespace platform
