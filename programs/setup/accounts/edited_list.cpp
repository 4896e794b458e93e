#include "programs/setup/accounts/edited_list.h"

#include <algorithm>
#include <cstring>

#include "common/accounts/stores.h"
#include "common/ciphers/shared_keys.h"
#include "common/text/copy_text.h"
#include "common/text/zn_string.h"

namespace zn {
namespace {

template <class Record, class... Fields>
void take_changed(Record& into, const Record& before, const Record& now, Fields... fields) {
    const auto take = [&](auto field) {
        if (memcmp(&(before.*field), &(now.*field), sizeof(now.*field)) != 0)
            memcpy(&(into.*field), &(now.*field), sizeof(now.*field));
    };
    (take(fields), ...);
    for (size_t i = 0; i < std::size(now.rights.bytes); ++i) {
        const uint8_t changed = before.rights.bytes[i] ^ now.rights.bytes[i];
        into.rights.bytes[i] = (into.rights.bytes[i] & ~changed) | (now.rights.bytes[i] & changed);
    }
}

void put_changes(ZNGROUP& into, const ZNGROUP& before, const ZNGROUP& now) {
    take_changed(into, before, now, &ZNGROUP::name, &ZNGROUP::description);
}

void put_changes(ZNUSER& into, const ZNUSER& before, const ZNUSER& now) {
    const ZNUSER found = into;
    take_changed(into, before, now, &ZNUSER::enabled, &ZNUSER::name, &ZNUSER::password,
                 &ZNUSER::phone, &ZNUSER::email, &ZNUSER::description, &ZNUSER::group,
                 &ZNUSER::usable_from, &ZNUSER::usable_until, &ZNUSER::hours,
                 &ZNUSER::password_validity, &ZNUSER::password_unit, &ZNUSER::warning_days,
                 &ZNUSER::first_login, &ZNUSER::change_password);
    if (into.password_validity != found.password_validity ||
        into.password_unit != found.password_unit ||
        std::u16string_view(into.password) != found.password) {
        User().UpdatePwdValidTime(&into);
    }
}

// Ignores the case, because a login with the guest's name in capitals is the guest's, too.
bool is_guest(const ZNUSER&, const std::u16string& name) {
    return ZnStringW(name.c_str()).compare_nocase(shared_keys().guest_login) == 0;
}
bool is_guest(const ZNGROUP&, const std::u16string&) { return false; }

void complete(ZNGROUP&) {}
void complete(ZNUSER& user) { User().UpdatePwdValidTime(&user); }

}  // namespace

template <class Record>
bool is_same(const Record& a, const Record& b) {
    return memcmp(&a, &b, sizeof a) == 0;
}

template <class Record>
void EditedList<Record>::take(Records records) {
    arrived_ = std::move(records);
    edits_.clear();
    for (const auto& [name, record] : arrived_) edits_.emplace(name, Edit{record, name});
}

template <class Record>
bool EditedList<Record>::is_changed() const {
    return edits_.size() != arrived_.size() || std::ranges::any_of(edits_, [&](const auto& entry) {
               const Edit& edit = entry.second;
               return edit.arrived_as.empty() ||
                      !is_same(edit.record, arrived_.at(edit.arrived_as));
           });
}

template <class Record>
Record* EditedList<Record>::find(const std::u16string& name) {
    const auto found = edits_.find(name);
    return found == edits_.end() ? nullptr : &found->second.record;
}

template <class Record>
const Record* EditedList<Record>::find(const std::u16string& name) const {
    const auto found = edits_.find(name);
    return found == edits_.end() ? nullptr : &found->second.record;
}

template <class Record>
bool EditedList<Record>::has_heir(const std::u16string& arrived_name) const {
    return std::ranges::any_of(
        edits_, [&](const auto& entry) { return entry.second.arrived_as == arrived_name; });
}

template <class Record>
bool EditedList<Record>::add(const Record& record) {
    const std::u16string name = record.name;
    if (name.empty() || is_guest(record, name) || (arrived_.contains(name) && has_heir(name)))
        return false;
    return edits_.emplace(name, Edit{record, arrived_.contains(name) ? name : u""}).second;
}

template <class Record>
bool EditedList<Record>::rename(const std::u16string& name, const std::u16string& to) {
    const auto found = edits_.find(name);
    if (found == edits_.end() || to.empty() || is_guest(found->second.record, to) ||
        edits_.contains(to) || (arrived_.contains(to) && found->second.arrived_as != to)) {
        return false;
    }
    auto node = edits_.extract(found);
    node.key() = to;
    Record& record = node.mapped().record;
    std::ranges::fill(record.name, 0);
    put_text(record.name, to);
    edits_.insert(std::move(node));
    return true;
}

template <class Record>
std::map<std::u16string, std::u16string> EditedList<Record>::moves() const {
    std::map<std::u16string, std::u16string> moves;
    for (const auto& [name, record] : arrived_) moves[name];
    for (const auto& [name, edit] : edits_) {
        if (!edit.arrived_as.empty()) moves[edit.arrived_as] = name;
    }
    std::erase_if(moves, [](const auto& move) { return move.first == move.second; });
    return moves;
}

template <class Record>
auto EditedList<Record>::put_into(Records records, bool sent) const -> std::optional<Records> {
    for (const auto& [from, to] : moves()) {
        if (to.empty()) records.erase(from);
    }
    for (const auto& [name, edit] : edits_) {
        const bool is_new = edit.arrived_as.empty();
        if (!is_new && is_same(edit.record, arrived_.at(edit.arrived_as))) continue;
        Record record = edit.record;
        if (is_new) {
            complete(record);
        } else {
            // An earlier save may have given the record its new name already.
            auto found = records.find(edit.arrived_as);
            if (found == records.end() && sent) found = records.find(name);
            if (found == records.end()) continue;
            record = found->second;
            records.erase(found);
            put_changes(record, arrived_.at(edit.arrived_as), edit.record);
        }
        if (!records.emplace(name, record).second) {
            if (!sent) return std::nullopt;
            records[name] = record;
        }
    }
    return records;
}

template class EditedList<ZNUSER>;
template class EditedList<ZNGROUP>;
template bool is_same(const ZNUSER&, const ZNUSER&);
template bool is_same(const ZNGROUP&, const ZNGROUP&);

}  // namespace zn
