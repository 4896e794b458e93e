/*
 * Hands out numbers from one counter that names and generated ids share, so the two cannot
 * collide. One map leads from a name to its record, and a second leads from the number back to the
 * same record. A name keeps its record for good, while a generated number can be freed and comes
 * back after a rest. The short forms of Id() and StrId() go through the full ones, which take the
 * lock; the mutex must not be locked twice by one thread.
 */
#include "gui/res/ids.h"

#include <deque>
#include <map>
#include <mutex>
#include <string>

namespace zn {
namespace {

constexpr uint32_t kFirstId = 1000;
// This many freed numbers wait before the oldest is reused: a message for a window that has just
// gone must not reach a new one.
constexpr size_t kRestingIds = 256;

struct IdRecord {
    uint32_t id;
    const ResWrap* element;
};

struct IdRegistry {
    using Names = std::map<std::u16string, IdRecord, std::less<>>;

    std::mutex mutex;  // guards all, so that any thread can register names
    Names names;
    // Iterators of a std::map survive insertions, and no name is ever erased, so these stay valid.
    std::map<uint32_t, Names::const_iterator> ids;
    std::deque<uint32_t> freed;
    uint32_t next = kFirstId;
};

// Never destroyed, because names stay valid until the process ends.
IdRegistry& registry() {
    static IdRegistry& one = *new IdRegistry;
    return one;
}

}  // namespace

int Id(const char16_t* name, uint32_t& id, const ResWrap*& element) {
    if (!name || !*name) return 0;
    IdRegistry& all = registry();
    const std::lock_guard lock(all.mutex);
    auto record = all.names.find(std::u16string_view(name));
    if (record == all.names.end()) {
        // The element is stored only now. A name first used through Id(name) gets a null element,
        // and a later call that brings one does not change that.
        record = all.names.emplace(name, IdRecord{all.next, element}).first;
        all.ids[all.next++] = record;
    }
    id = record->second.id;
    element = record->second.element;
    return 1;
}

uint32_t Id(const char16_t* name, const ResWrap* element) {
    uint32_t id = 0;
    Id(name, id, element);
    return id;
}

uint32_t Id(const char16_t* name) { return Id(name, nullptr); }

uint32_t GetGenId() {
    IdRegistry& all = registry();
    const std::lock_guard lock(all.mutex);
    // With 256 numbers waiting, a new one is made; with 257, the oldest is reused and 256 go on
    // resting.
    if (all.freed.size() <= kRestingIds) return all.next++;
    const uint32_t id = all.freed.front();
    all.freed.pop_front();
    return id;
}

void FreeGenId(uint32_t id) {
    IdRegistry& all = registry();
    const std::lock_guard lock(all.mutex);
    // Takes only numbers that were handed out and have no name; a named number must stay with its
    // name.
    if (id >= kFirstId && id < all.next && !all.ids.contains(id)) all.freed.push_back(id);
}

int StrId(uint32_t id, const char16_t*& name, const ResWrap*& element) {
    IdRegistry& all = registry();
    const std::lock_guard lock(all.mutex);
    const auto found = all.ids.find(id);
    if (found == all.ids.end()) return 0;
    name = found->second->first.c_str();
    element = found->second->second.element;
    return 1;
}

const char16_t* StrId(uint32_t id) {
    const char16_t* name = nullptr;
    const ResWrap* element = nullptr;
    StrId(id, name, element);
    return name;
}

void forget_element(const char16_t* name, const ResWrap* element) {
    if (!name) return;
    IdRegistry& all = registry();
    const std::lock_guard lock(all.mutex);
    const auto record = all.names.find(std::u16string_view(name));
    // The name may be registered to another element with the same id, which must not lose its
    // entry when this one ends.
    if (record != all.names.end() && record->second.element == element) {
        record->second.element = nullptr;
    }
}

}  // namespace zn
