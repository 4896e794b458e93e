#include "platform/desktop/classes/message_map.h"

#include "platform/desktop/input/input.h"

namespace platform {
namespace {

constexpr uint32_t kNoControl = 0xFFFFFFFF;

ControlNames names{[](const char16_t*) { return kNoControl; },
                   [](uint32_t) -> const char16_t* { return nullptr; }};

bool fits(const MapEntry& entry, const MapCall& call) {
    if (entry.kind != call.kind || entry.code != call.code) return false;
    return entry.first.number() <= call.id && call.id <= entry.last.number();
}

}  // namespace

void set_control_names(ControlNames lookup) { names = lookup; }

const ControlNames& control_names() { return names; }

const MapEntry* CCmdTarget::find_entry(const MapCall& call) const {
    for (const MessageMap* map = GetMessageMap(); map; map = map->base) {
        for (const MapEntry& entry : map->entries) {
            if (fits(entry, call)) return &entry;
        }
    }
    return nullptr;
}

bool CCmdTarget::CallHandler(MapCall& call) {
    const MapEntry* entry = find_entry(call);
    if (entry) entry->handle(*this, call);
    return entry != nullptr;
}

void CCmdTarget::BeginWaitCursor() { show_wait_cursor(true); }

void CCmdTarget::EndWaitCursor() { show_wait_cursor(false); }

}  // namespace platform
