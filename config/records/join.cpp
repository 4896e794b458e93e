#include "config/records/join.h"

#include <cstring>

#include "common/text/value_text.h"
#include "config/records/field_list.h"
#include "config/records/members.h"

namespace zn {
namespace {

bool is_same(const SetupRecord& record, const XmlList& a, const XmlList& b) {
    for (int i = 0; i < std::min(a.count, b.count); ++i)
        if (!setup_equal(record, item_at(a, record, i), item_at(b, record, i))) return false;
    return a.count == b.count;
}

bool has(const XmlList& list, const SetupRecord& record, const void* item) {
    for (int i = 0; i < list.count; ++i)
        if (setup_equal(record, item_at(list, record, i), item)) return true;
    return false;
}

// `mine` and `theirs` are what two people have made of the list `before`. Leaves in `theirs` the
// items that neither of them has taken out, and those that either has added.
void join_items(const SetupRecord& record, const XmlList& before, XmlList& mine, XmlList& theirs) {
    XmlList all = {new char[(mine.count + theirs.count) * record.size](), 0};
    const auto move = [&](void* item) {  // its bytes can be moved: nothing points to it
        char* const from = static_cast<char*>(item);
        std::swap_ranges(from, from + record.size,
                         static_cast<char*>(item_at(all, record, all.count++)));
    };
    for (int i = 0; i < mine.count; ++i) {
        void* const item = item_at(mine, record, i);
        if (has(theirs, record, item) || !has(before, record, item)) move(item);
    }
    for (int i = 0; i < theirs.count; ++i) {
        void* const item = item_at(theirs, record, i);
        if (!has(before, record, item) && !has(all, record, item)) move(item);
    }
    std::swap(theirs, all);
    setup_release(record, all);
}

// Whether an item stands at another place than before. Deleting one entry and adding another leaves
// the length as it was, but moves the other entries up.
bool has_moved(const SetupRecord& record, const XmlList& before, const XmlList& now) {
    for (int i = 0; i < now.count; ++i) {
        const void* const item = item_at(now, record, i);
        if (!setup_equal(record, item_at(before, record, i), item) && has(before, record, item))
            return true;
    }
    return false;
}

void join_lists(const SetupField& field, const XmlList& before, XmlList& mine, XmlList& theirs) {
    const SetupRecord& record = field.items();
    if (is_same(record, before, mine)) return;
    const bool is_owners = field.attribute.count == kMostOfOwner;
    if (mine.count != before.count || theirs.count != before.count ||
        (is_owners && (has_moved(record, before, mine) || has_moved(record, before, theirs))))
        return join_items(record, before, mine, theirs);
    for (int i = 0; i < before.count; ++i) {
        setup_join(record, item_at(before, record, i), item_at(mine, record, i),
                   item_at(theirs, record, i));
    }
}

}  // namespace

bool setup_equal(const SetupRecord& record, const void* a, const void* b) {
    return std::ranges::all_of(record.fields, [&](const SetupField& field) {
        if (field.items)
            return is_same(field.items(), member<XmlList>(a, field), member<XmlList>(b, field));
        if (field.attribute.type == kValueText)
            return member<SetupText>(a, field) == member<SetupText>(b, field).c_str();
        return memcmp(&member<char>(a, field), &member<char>(b, field), field.size) == 0;
    });
}

void setup_join(const SetupRecord& record, const void* before, void* mine, void* theirs) {
    for (const SetupField& field : record.fields) {
        if (field.items) {
            join_lists(field, member<XmlList>(before, field), member<XmlList>(mine, field),
                       member<XmlList>(theirs, field));
        } else if (field.attribute.type == kValueText) {
            SetupText& text = member<SetupText>(mine, field);
            if (!(text == member<SetupText>(before, field).c_str()))
                std::swap(member<SetupText>(theirs, field), text);
        } else {
            const size_t size = field.size / field.attribute.count;
            for (size_t at = 0; at < field.size; at += size) {
                const char* const now = &member<char>(mine, field) + at;
                if (memcmp(&member<char>(before, field) + at, now, size) != 0)
                    memcpy(&member<char>(theirs, field) + at, now, size);
            }
        }
    }
}

}  // namespace zn
