// Users, or groups, while somebody edits them. It knows what each was when it arrived, so that only
// the changes are put into the recorder's list, which others may have changed meanwhile.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "common/accounts/records.h"

namespace zn {

template <class Record>
class EditedList {
 public:
    using Records = std::map<std::u16string, Record>;  // by their names

    void take(Records records);  // as they arrived; ends all edits
    const Records& arrived() const { return arrived_; }
    bool is_changed() const;

    struct Edit {
        Record record;
        std::u16string arrived_as;  // empty for a new one
    };
    const std::map<std::u16string, Edit>& all() const { return edits_; }
    Record* find(const std::u16string& name);  // null for none
    const Record* find(const std::u16string& name) const;

    // False when the name is empty or taken. A record that was renamed or deleted keeps its name
    // until that is saved, but a new one may take the place of a deleted one.
    bool add(const Record& record);
    bool rename(const std::u16string& name, const std::u16string& to);
    void remove(const std::u16string& name) { edits_.erase(name); }

    // From the names on arrival to those of today: empty for a deleted record.
    std::map<std::u16string, std::u16string> moves() const;
    // The recorder's list with the changes. What somebody else has deleted meanwhile stays deleted.
    // None when somebody else has taken a new name; one that was `sent` before is our own.
    std::optional<Records> put_into(Records records, bool sent) const;

 private:
    bool has_heir(const std::u16string& arrived_name) const;

    Records arrived_;
    std::map<std::u16string, Edit> edits_;
};

template <class Record>
bool is_same(const Record& a, const Record& b);  // in every byte

extern template class EditedList<ZNUSER>;
extern template class EditedList<ZNGROUP>;

}  // namespace zn
