// The users, or the groups, while somebody edits them. The list remembers each as it arrived, so
// that only the changes are put into the recorder's list, which others may have changed meanwhile.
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

    void take(Records records);  // the records as they arrived; ends all edits
    const Records& arrived() const { return arrived_; }
    bool is_changed() const;

    struct Edit {
        Record record;
        std::u16string arrived_as;  // empty for a new one
    };
    const std::map<std::u16string, Edit>& all() const { return edits_; }
    Record* find(const std::u16string& name);  // null for none
    const Record* find(const std::u16string& name) const;

    // Both return false when the new name is empty, taken or the guest's. Until the edits are
    // saved, no other record can get the old name of a renamed record. An added record can get the
    // name of a deleted one, but a renamed record can't.
    bool add(const Record& record);
    bool rename(const std::u16string& name, const std::u16string& to);
    void remove(const std::u16string& name) { edits_.erase(name); }

    // The records that were renamed or deleted: from the name on arrival to today's name, which is
    // empty for a deleted one.
    std::map<std::u16string, std::u16string> moves() const;
    // Puts the changes into the recorder's list. What somebody else has deleted meanwhile stays
    // deleted. If a record gets the new name "ann" here, and the recorder's list has an "ann"
    // already, somebody else has added her. Then this returns nothing. With `sent`, an earlier save
    // of these edits has failed, but may have added her, so she counts as ours.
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
