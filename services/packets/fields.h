// Walks the fields of a packet's body, to write it or to read it. A body names its fields once, in
// the order of the wire:
//
//     void fields(Fields& f) { f(time, level, type, text); }
//
// Fields are packed and little-endian. Reading never looks past the bytes that are there: after the
// first field that does not fit, nothing more is read.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <type_traits>
#include <vector>

namespace zn {

using PacketBytes = std::vector<uint8_t>;
using PacketView = std::span<const uint8_t>;

class Fields {
 public:
    static Fields writer(PacketBytes& out) { return Fields(&out, {}); }  // appends
    static Fields reader(PacketView body) { return Fields(nullptr, body); }

    bool reading() const { return !out_; }
    bool ok() const { return ok_; }
    void require(bool condition) { ok_ = ok_ && condition; }
    // Whether `bytes` more bytes follow, for fields that older peers leave out. A writer writes
    // them.
    bool more(size_t bytes) const { return !reading() || (ok_ && rest_.size() >= bytes); }

    // A number or a record without gaps travels as it is, a string as UTF-16 with its terminator,
    // and a vector as its items, without their count. A record that has a function fields() travels
    // as the fields that it names there.
    template <class... T>
    void operator()(T&... field) {
        (walk(field), ...);
    }

    // The length of a list whose items follow later. Each item takes at least `least` bytes.
    template <class Count = uint32_t, class T>
    void count(std::vector<T>& list, size_t least) {
        Count length = static_cast<Count>(list.size());
        walk(length);
        resize(list, length, least);
    }
    template <class Count = uint32_t, class T>
    void count(std::vector<T>& list) {
        count<Count>(list, least_size<T>());
    }
    // The same, but the length counts bytes.
    template <class T>
    void byte_count(std::vector<T>& list) {
        uint32_t bytes = static_cast<uint32_t>(list.size() * sizeof(T));
        walk(bytes);
        resize(list, bytes / sizeof(T), sizeof(T));
    }
    template <class Count = uint32_t, class T>
    void counted(std::vector<T>& list) {
        count<Count>(list);
        walk(list);
    }

    // A text in a field of `units` units, terminator included. A longer one is cut.
    void text(std::u16string& text, size_t units);
    // The same at the end of a body, where the field may end early.
    void last_text(std::u16string& text, size_t units);
    // The number of units of a text, terminator included, for text() to walk later.
    uint32_t text_length(const std::u16string& text);

    // Bytes without a meaning: written as zeros, skipped when read.
    void unused(size_t bytes);
    // Zeros after the last field. A reader needs none.
    void filler(size_t bytes);

 private:
    Fields(PacketBytes* out, PacketView body) : out_(out), rest_(body) {}

    template <class T>
    static constexpr bool kDescribed = requires(T record, Fields& f) { record.fields(f); };
    template <class T>
    static constexpr bool kPlain = !kDescribed<T> && (std::has_unique_object_representations_v<T> ||
                                                      std::is_same_v<T, double>);

    template <class T>
    void walk(T& field) {
        if constexpr (kDescribed<T>) {
            field.fields(*this);
        } else {
            static_assert(kPlain<T>, "a record with gaps or pointers needs fields()");
            bytes(&field, sizeof field);
        }
    }
    template <class T>
    void walk(std::vector<T>& list) {
        if constexpr (kPlain<T>) {
            bytes(list.data(), list.size() * sizeof(T));
        } else {
            for (T& item : list) walk(item);
        }
    }
    void walk(std::u16string& text);

    // Refuses a length before it makes room for more items than the body can hold.
    template <class T>
    void resize(std::vector<T>& list, size_t length, size_t least) {
        if (!reading()) return;
        require(length <= rest_.size() / least);
        list.resize(ok_ ? length : 0);
    }
    template <class T>
    static size_t least_size() {
        if constexpr (kPlain<T>) return sizeof(T);
        PacketBytes written;
        T empty{};
        writer(written).walk(empty);
        return written.size();
    }

    void bytes(void* field, size_t size);
    PacketView take(size_t size);

    PacketBytes* out_;
    PacketView rest_;
    bool ok_ = true;
};

}  // namespace zn
