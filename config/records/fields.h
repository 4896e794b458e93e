// What the records of the configuration are made of. Each record is a plain structure, and beside
// it stands one list of its fields, from which its XML form, its size and its release come:
//
//     struct cfgSET_IPCAM_INFO {
//         SetupText szIpCamAddr{};
//         uint32_t uIpCamPort = 0;
//         ZN_SETUP_RECORD(cfgSET_IPCAM_INFO)
//     };
//
//     ZN_SETUP_FIELDS(cfgSET_IPCAM_INFO, FIELD(szIpCamAddr, ""), FIELD(uIpCamPort, "0"))
//
// Records copy and compare deeply. A record of zeros is a valid empty one.
#pragma once

#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <utility>

#include "common/text/value_text.h"
#include "common/xml/schema.h"

namespace zn {

struct SetupField;

// One kind of record: its size in memory and its fields in their order.
struct SetupRecord {
    size_t size;
    std::span<const SetupField> fields;
};

// Bytes of the plain fields, 4 for each list, and the characters of the texts, in all depths.
int32_t setup_size(const SetupRecord& record, const void* data);
// Frees texts and lists and leaves them empty. The plain fields stay.
void setup_release(const SetupRecord& record, void* data);
void setup_release(const SetupRecord& record, XmlList& list);
// How the record is kept in the element of this key path.
std::unique_ptr<XmlSchema> setup_schema(const SetupRecord& record, const std::u16string& path);

// A text that a record owns. Reads as "" when there is none.
class SetupText {
 public:
    SetupText() = default;
    SetupText(const char16_t* text);
    SetupText(const std::u16string& text) : SetupText(text.c_str()) {}
    SetupText(const SetupText& other) : SetupText(other.text_) {}
    SetupText(SetupText&& other) noexcept : text_(std::exchange(other.text_, nullptr)) {}
    SetupText& operator=(SetupText other) noexcept {
        std::swap(text_, other.text_);
        return *this;
    }
    SetupText& operator=(const char16_t* text) { return *this = SetupText(text); }
    ~SetupText() { delete[] text_; }

    const char16_t* c_str() const { return text_ ? text_ : u""; }
    operator const char16_t*() const { return c_str(); }

    bool operator==(const char16_t* text) const { return std::u16string_view(c_str()) == text; }
    // No text and an empty one are two things.
    bool operator==(const SetupText& other) const {
        return !text_ == !other.text_ && *this == other.c_str();
    }

 private:
    char16_t* text_ = nullptr;
};

// A list that a record owns. Consoles send lists of any length: whoever reads a fixed number of
// items asks size() first.
template <class T>
class SetupList {
 public:
    using Item = T;

    SetupList() = default;
    SetupList(std::initializer_list<T> items) {
        resize(items.size());
        std::copy(items.begin(), items.end(), begin());
    }
    SetupList(const SetupList& other) {
        resize(other.size());
        std::copy(other.begin(), other.end(), begin());
    }
    SetupList(SetupList&& other) noexcept : list_(std::exchange(other.list_, {})) {}
    SetupList& operator=(SetupList other) noexcept {
        std::swap(list_, other.list_);
        return *this;
    }
    ~SetupList() { setup_release(T::record(), list_); }

    int size() const { return list_.count; }
    T* begin() { return static_cast<T*>(list_.items); }
    T* end() { return begin() + size(); }
    const T* begin() const { return static_cast<const T*>(list_.items); }
    const T* end() const { return begin() + size(); }
    T& operator[](int i) { return begin()[i]; }
    const T& operator[](int i) const { return begin()[i]; }

    // New items are all zeros.
    void resize(int count) {
        XmlList old = {count ? new char[count * sizeof(T)]() : nullptr, count};
        std::swap(list_, old);
        T* kept = static_cast<T*>(old.items);
        std::move(kept, kept + std::min(count, old.count), begin());
        setup_release(T::record(), old);
    }

    bool operator==(const SetupList& other) const {
        return std::equal(begin(), end(), other.begin(), other.end());
    }

 private:
    XmlList list_ = {};
};

// ---- The list of fields

struct SetupField {
    XML_ATTR_ITEM attribute;        // of a list: the name of its elements
    uint32_t size, alignment;       // in memory
    const SetupRecord& (*items)();  // of a list: what it holds
    int32_t counted;                // bytes in setup_size(), without texts and items
};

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

template <class List>
constexpr SetupField setup_list(const char16_t* element, size_t offset, int32_t counted = 4) {
    return {{element, 0, 0, static_cast<uint32_t>(offset), nullptr},
            sizeof(List),
            alignof(List),
            &List::Item::record,
            counted};
}

// Whether each member of the structure has its field, in order.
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

#define ZN_SETUP_RECORD(Record)                                 \
    static const SetupRecord& record();                         \
    int32_t Size() const { return setup_size(record(), this); } \
    void RemData() { setup_release(record(), this); }           \
    bool operator==(const Record&) const = default;

#define ZN_SETUP_FIELDS(Record, ...)                                         \
    const SetupRecord& Record::record() {                                    \
        using Self = Record;                                                 \
        static constexpr SetupField kFields[] = {__VA_ARGS__};               \
        static_assert(setup_lists_all(kFields, sizeof(Self), alignof(Self)), \
                      "a member has no field, or they are out of order");    \
        static constexpr SetupRecord kRecord = {sizeof(Self), kFields};      \
        return kRecord;                                                      \
    }

// A member, and what it reads as when its attribute is missing.
#define FIELD(member, otherwise) \
    setup_field<decltype(Self::member)>(u"" #member, offsetof(Self, member), u"" otherwise)
#define COLOR(member, otherwise)                                                            \
    setup_field<decltype(Self::member)>(u"" #member, offsetof(Self, member), u"" otherwise, \
                                        kValueColor)
#define LIST(member, element) \
    setup_list<decltype(Self::member)>(u"" element, offsetof(Self, member))
// One whose length Size() leaves out.
#define UNCOUNTED_LIST(member, element) \
    setup_list<decltype(Self::member)>(u"" element, offsetof(Self, member), 0)
