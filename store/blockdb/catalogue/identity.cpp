#include "store/blockdb/catalogue/identity.h"

#include <cstring>

#include "store/blockdb/engine.h"

namespace zn {

namespace {

struct Kind {
    uint32_t number;
    ZNGUID id;
};

constexpr Kind kKinds[] = {
    {1, {0x2B12ACA5, 0x4434, 0x401C, {0x98, 0x66, 0x80, 0xA0, 0xA1, 0x63, 0x27, 0x6B}}},
    {2, {0x6A173F41, 0x2600, 0x4C83, {0x94, 0xF6, 0xCA, 0x5E, 0xDE, 0x6D, 0x8F, 0x03}}},
    {3, {0x2D2D6822, 0x5702, 0x4BAA, {0x8D, 0x5B, 0xE2, 0x5B, 0xFF, 0xEF, 0x93, 0x2D}}},
    {4, {0xB3E2CEC1, 0xACF7, 0x4CC6, {0x8A, 0x84, 0xA0, 0x30, 0x2D, 0x37, 0x9B, 0x5F}}},
    {5, {0x35ABE397, 0x3DC2, 0x4BA3, {0x80, 0x7F, 0x4F, 0xFC, 0xB7, 0x7E, 0x5D, 0xED}}},
    {kAnyKind, {0xB38049C3, 0x7E44, 0x43CE, {0xAF, 0xCE, 0x46, 0xF3, 0x38, 0x3A, 0x21, 0xB5}}},
};

}  // namespace

ZNGUID GetGuid(uint32_t kind) {
    for (const Kind& known : kKinds) {
        if (known.number == kind) return known.id;
    }
    return {};
}

int GetGuid(uint32_t kind, uint8_t* tag) {
    if (!tag) return 0;
    const ZNGUID id = GetGuid(kind);
    if (id != ZNGUID{}) memcpy(tag, id.Data4, sizeof(id.Data4));
    return 1;
}

uint32_t kind_of(const ZNGUID& id) {
    for (const Kind& known : kKinds) {
        if (memcmp(known.id.Data4, id.Data4, sizeof(id.Data4)) == 0) return known.number;
    }
    return 0;
}

void set_kind_tag(ZNGUID& id, uint32_t kind) { GetGuid(kind, id.Data4); }

bool is_open_id(const ZNGUID& id) {
    return id.Data1 == 0 && id.Data2 == 0 && id.Data3 == 0 && kind_of(id) != 0;
}

bool BDBIdentity::Accept(IdentityRecord record, uint32_t kind, bool is_ours) {
    if (kind != 0) {
        const uint32_t own_kind = kind_of(record.database_id);
        const bool accepted =
            record.database_id != ZNGUID{} && (kind == kAnyKind || own_kind == kind);
        if (!accepted && own_kind != 0) return false;
        if (known_) {
            return is_ours ||
                   (record.type_id == record_.type_id && record.database_id == record_.database_id);
        }
        // Databases that were made before there were tags get one.
        if (!accepted) set_kind_tag(record.database_id, kind);
    }
    if (!known_) record_ = record;
    known_ = true;
    return true;
}

}  // namespace zn
