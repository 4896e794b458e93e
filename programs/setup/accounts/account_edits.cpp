#include "programs/setup/accounts/account_edits.h"

#include <algorithm>

#include "common/accounts/account.h"
#include "common/text/copy_text.h"

namespace zn {
namespace {

template <class Record>
using Records = typename EditedList<Record>::Records;

// SetupLine takes and gives lists as maps. The caller that fetches a list deletes its records.
template <class Record>
using Map = std::map<std::u16string, Record*>;

template <class Record>
Records<Record> take_out(Map<Record>& map) {
    Records<Record> records;
    for (auto& [name, record] : map) {
        records.emplace(name, *record);
        delete record;
    }
    return records;
}

template <class Record>
std::optional<Records<Record>> fetch(int type) {
    Map<Record> map;
    const bool loaded = setup_line().LoadSync(type, &map);
    Records<Record> records = take_out(map);
    return loaded ? std::optional(std::move(records)) : std::nullopt;
}

template <class Record>
bool send(int type, Records<Record>& records, bool last) {
    Map<Record> map;
    for (auto& [name, record] : records) map.emplace(name, &record);
    return setup_line().SaveSync(type, &map, last);
}

template <class Record>
bool differ(const Records<Record>& a, const Records<Record>& b) {
    return !std::ranges::equal(a, b, [](const auto& left, const auto& right) {
        return left.first == right.first && is_same(left.second, right.second);
    });
}

void put_into_group(ZNUSER& user, const std::u16string& group) {
    std::ranges::fill(user.group, 0);
    put_text(user.group, group);
}

}  // namespace

void AccountEdits::move_members(const std::u16string& group, const std::u16string& to) {
    for (const auto& [name, edit] : users.all()) {
        if (group == edit.record.group) put_into_group(*users.find(name), to);
    }
}

bool AccountEdits::rename_group(const std::u16string& name, const std::u16string& to) {
    if (!groups.rename(name, to)) return false;
    move_members(name, to);
    return true;
}

void AccountEdits::remove_group(const std::u16string& name) {
    groups.remove(name);
    move_members(name, u"");
}

bool AccountEdits::is_administrator(const std::u16string& user) const {
    const auto found = users.arrived().find(user);
    return found != users.arrived().end() &&
           (user == u"admin" || std::u16string_view(found->second.group) == u"Administrators");
}

bool AccountEdits::save(int last) {
    auto old_groups = fetch<ZNGROUP>(kSetupGroups);
    auto old_users = fetch<ZNUSER>(kSetupUsers);
    if (!old_groups || !old_users) return false;

    const auto moves = groups.moves();
    // Members of a renamed group get its new name, and those of a deleted one no group. This
    // includes users whom somebody else has put there since the page was loaded.
    Records<ZNUSER> followed = *old_users;
    for (auto& [name, user] : followed) {
        if (const auto move = moves.find(user.group); move != moves.end())
            put_into_group(user, move->second);
    }
    auto new_groups = groups.put_into(*old_groups, sent_);
    auto new_users = users.put_into(std::move(followed), sent_);
    if (!new_groups || !new_users) return false;

    const bool send_groups = differ<ZNGROUP>(*new_groups, *old_groups);
    const bool send_users = !send_groups || differ<ZNUSER>(*new_users, *old_users);
    Records<ZNGROUP> under_both_names = *new_groups;
    for (const auto& [from, to] : moves) {
        if (!to.empty() && old_groups->contains(from))
            under_both_names.emplace(from, old_groups->at(from));
    }
    const bool in_two_steps = send_users && under_both_names.size() > new_groups->size();

    sent_ = true;
    if (send_groups && !send<ZNGROUP>(kSetupGroups, in_two_steps ? under_both_names : *new_groups,
                                      last && !send_users)) {
        return false;
    }
    if (send_users && !send<ZNUSER>(kSetupUsers, *new_users, last && !in_two_steps)) return false;
    if (in_two_steps && !send<ZNGROUP>(kSetupGroups, *new_groups, last)) return false;
    sent_ = false;
    users.take(std::move(*new_users));
    groups.take(std::move(*new_groups));
    return true;
}

bool AccountsRecord::take(const void* image, int size) {
    const auto* const bytes = static_cast<const uint8_t*>(image);
    if (type() == kSetupUsers) {
        User::Map map;
        const bool read = Account::LoadUserListFromMem(&map, bytes, size);
        if (auto records = take_out(map); read) edits_.users.take(std::move(records));
        return read;
    }
    Group::Map map;
    const bool read = Account::LoadGroupListFromMem(&map, bytes, size);
    if (auto records = take_out(map); read) edits_.groups.take(std::move(records));
    return read;
}

}  // namespace zn
