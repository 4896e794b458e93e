// What the records of the configuration are made of. Each record is a plain structure. This one is
// in network.h, and its list of fields (field_list.h) in network.cpp:
//
//     struct cfgSET_EMAIL_USER {
//         SetupText szName{};
//         SetupText szAddr{};
//         ZN_SETUP_RECORD(cfgSET_EMAIL_USER)
//     };
//
// Records copy and compare deeply. A record of zeros is a valid empty one.
#pragma once

#include <algorithm>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>
#include <utility>

#include "common/text/zn_string.h"
#include "common/xml/schema.h"

namespace zn {

struct SetupRecord;

struct SetupField {
    // For a list, `name` is the name of its elements, and `count` the most that it can have.
    XML_ATTR_ITEM attribute;
    uint32_t size, alignment;       // in memory
    const SetupRecord& (*items)();  // for a list: the record of its items
    int32_t counted;                // what setup_size() adds for it, besides texts and items
};

// One kind of record: its size in memory and its fields in their order.
struct SetupRecord {
    size_t size;
    std::span<const SetupField> fields;
};

// Adds up the bytes of the plain fields, 4 for each list (0 for an UNCOUNTED_LIST), and the
// characters of the texts, also in the items of lists.
int32_t setup_size(const SetupRecord& record, const void* data);
// Frees texts and lists and leaves them empty. The plain fields stay.
void setup_release(const SetupRecord& record, void* data);
void setup_release(const SetupRecord& record, XmlList& list);
// Where a list of the record is shorter than the same list of `whole`, moves the missing last items
// over from `whole`. Does the same with the lists inside the items.
void setup_complete(const SetupRecord& record, void* data, void* whole);
// The XML form of a record that is kept in the element of this key path.
std::unique_ptr<XmlSchema> setup_schema(const SetupRecord& record, const std::u16string& path);

// What every record has besides its fields.
#define ZN_SETUP_RECORD(Record)                                 \
    static const SetupRecord& record();                         \
    int32_t Size() const { return setup_size(record(), this); } \
    void RemData() { setup_release(record(), this); }           \
    bool operator==(const Record&) const = default;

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
    bool operator==(const std::u16string& text) const { return text == c_str(); }
    bool operator==(const ZnStringW& text) const { return text.str() == c_str(); }
    // Between two records, a missing text and an empty one differ.
    bool operator==(const SetupText& other) const {
        return !text_ == !other.text_ && *this == other.c_str();
    }

 private:
    char16_t* text_ = nullptr;
};

// A list that a record owns. A file, or what a console sends, may have fewer items than expected.
// So code that reads a fixed number of items, such as one for each camera, must use get().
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
    // Item `i`, or an empty item when the list is shorter.
    const T& get(int i) const {
        static const T kEmpty{};
        return i >= 0 && i < size() ? begin()[i] : kEmpty;
    }

    void push_back(T item) {
        resize(size() + 1);
        end()[-1] = std::move(item);
    }
    void erase(int i) {
        std::move(begin() + i + 1, end(), begin() + i);
        resize(size() - 1);
    }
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

}  // namespace zn
