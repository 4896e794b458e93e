// The list of fields that each record has in its source file. The record's XML form, its size and
// the freeing of its memory follow from it:
//
//     ZN_SETUP_FIELDS(cfgSET_KEYPAD_INFO, FIELD(szKeypadName), FIELD(nBps, "9600"))
//
// No header includes this, because its macros have short names.
#pragma once

#include <cstddef>

#include "common/text/value_text.h"
#include "config/records/fields.h"

namespace zn {

template <class T>
constexpr ValueType setup_value_type() {
    if constexpr (std::is_same_v<T, SetupText>) return kValueText;
    if constexpr (std::is_same_v<T, uint8_t>) return kValueUint8;
    if constexpr (std::is_same_v<T, int16_t>) return kValueInt16;
    if constexpr (std::is_same_v<T, uint16_t>) return kValueUint16;
    if constexpr (std::is_same_v<T, int32_t>) return kValueInt32;
    if constexpr (std::is_same_v<T, uint32_t>) return kValueUint32;
    if constexpr (std::is_same_v<T, int64_t>) return kValueInt64;
    if constexpr (std::is_same_v<T, uint64_t>) return kValueUint64;
}

template <class T>
constexpr SetupField setup_field(const char16_t* name, size_t offset, const char16_t* otherwise,
                                 ValueType type = setup_value_type<std::remove_extent_t<T>>()) {
    constexpr int kCount = std::is_array_v<T> ? std::extent_v<T> : 1;
    return {{name, type, kCount, static_cast<uint32_t>(offset), otherwise},
            sizeof(T),
            alignof(T),
            nullptr,
            type == kValueText ? 0 : static_cast<int32_t>(sizeof(T))};
}

// The most items of a list: kMostOfPc when it has an item for each camera, contact or kind of day,
// kMostOfOwner when an owner types in the items. Without a limit, anybody who may save one record
// could use up the memory of the recorder and of all consoles.
constexpr int32_t kMostOfPc = 64, kMostOfOwner = 1000;

template <class List>
constexpr SetupField setup_list(const char16_t* element, size_t offset, int32_t most,
                                int32_t counted = 4) {
    return {{element, 0, most, static_cast<uint32_t>(offset), nullptr},
            sizeof(List),
            alignof(List),
            &List::Item::record,
            counted};
}

// Whether each member of the structure has its field, in order. Doesn't notice that a member is
// missing when that member is small enough to be taken for padding.
constexpr bool setup_lists_all(std::span<const SetupField> fields, size_t size, size_t alignment) {
    const auto aligned = [](size_t at, size_t to) { return (at + to - 1) / to * to; };
    size_t end = 0;
    for (const SetupField& field : fields) {
        if (field.attribute.offset != aligned(end, field.alignment)) return false;
        end = field.attribute.offset + field.size;
    }
    return aligned(end, alignment) == size;
}

}  // namespace zn

// Defines Record::record(). The compiler refuses a list that fails setup_lists_all().
#define ZN_SETUP_FIELDS(Record, ...)                                         \
    const SetupRecord& Record::record() {                                    \
        using Self = Record;                                                 \
        static constexpr SetupField kFields[] = {__VA_ARGS__};               \
        static_assert(setup_lists_all(kFields, sizeof(Self), alignof(Self)), \
                      "a member has no field, or they are out of order");    \
        static constexpr SetupRecord kRecord = {sizeof(Self), kFields};      \
        return kRecord;                                                      \
    }

// A member, and the text of the value that it gets when its attribute is missing. Without such a
// text, the member becomes 0, an empty text or black.
#define FIELD(member, ...) \
    setup_field<decltype(Self::member)>(u"" #member, offsetof(Self, member), u"" __VA_ARGS__)
#define COLOR(member, ...)                                                                    \
    setup_field<decltype(Self::member)>(u"" #member, offsetof(Self, member), u"" __VA_ARGS__, \
                                        kValueColor)
#define LIST(member, element) \
    setup_list<decltype(Self::member)>(u"" element, offsetof(Self, member), kMostOfPc)
#define OWNERS_LIST(member, element) \
    setup_list<decltype(Self::member)>(u"" element, offsetof(Self, member), kMostOfOwner)
// A record's Size() counts the items of a list, and 4 bytes for the list itself. For a list of this
// kind, it counts only the items.
#define UNCOUNTED_LIST(member, element) \
    setup_list<decltype(Self::member)>(u"" element, offsetof(Self, member), kMostOfOwner, 0)
