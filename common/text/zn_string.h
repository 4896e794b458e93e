// The string class that every library passes across its interface: ZnStringW, and its narrow twin.
//
// Positions and counts are int. A `count` of -1 means to the end. A position before the text counts
// as its start, and one behind the text as its end. There are two exceptions: a search with a
// negative start begins at the end of the text, and at() and [] need a position inside the text. A
// search that finds nothing returns -1.
//
// Assigning a number writes it in decimal; reading one back is explicit: static_cast<int>(text).
#pragma once

#include <algorithm>
#include <compare>
#include <concepts>
#include <string>
#include <string_view>

#include "platform/text/format.h"
#include "platform/text/scan.h"

namespace zn {

template <class Ch>
class ZnString {
    using Std = std::basic_string<Ch>;
    using View = std::basic_string_view<Ch>;

    // A char is no number, not even for a ZnStringW: s += '-' appends the character.
    template <class T>
    static constexpr bool kNumber = std::is_arithmetic_v<T> && !std::same_as<T, Ch> &&
                                    !std::same_as<T, bool> && !std::same_as<T, char>;

 public:
    // What the operations take: a terminated text, a standard string or another ZnString.
    struct Text : View {
        Text(const Ch* text) : View(text) {}
        Text(const Std& text) : View(text) {}
        Text(const ZnString& text) : View(*text.storage_) {}
    };

    ZnString() : storage_(new Std) {}
    // n <= 0 takes the whole text; a null text gives an empty string.
    ZnString(const Ch* text, int n = 0) : storage_(new Std) { assign_text(text, n); }
    ZnString(const ZnString& s, int start = 0, int count = -1)
        : storage_(new Std(part(s, start, count))) {}
    ZnString(const Std& s, int start = 0, int count = -1)
        : storage_(new Std(part(s, start, count))) {}
    ZnString(int n, Ch ch) : storage_(new Std(n, ch)) {}
    virtual ~ZnString() { delete storage_; }

    const Ch* c_str() const { return storage_->c_str(); }
    const Ch* data() const { return storage_->c_str(); }
    operator const Ch*() const { return storage_->c_str(); }
    explicit operator bool() const = delete;  // ask empty()
    const Std& str() const { return *storage_; }

    Ch at(int i) const { return storage_->at(i); }
    template <std::integral I>
    Ch operator[](I i) const {
        return (*storage_)[i];
    }
    int copy(Ch* to, int n, int start = 0) const {
        return static_cast<int>(storage_->copy(to, n, place(start)));
    }
    int size() const { return static_cast<int>(storage_->size()); }
    int length() const { return size(); }
    int capacity() const { return static_cast<int>(storage_->capacity()); }
    int max_size() const { return 0x7FFFFFFF; }
    int empty() const { return storage_->empty(); }

    void reserve(int n) { storage_->reserve(n); }
    void resize(int n, Ch ch = 0) { storage_->resize(n, ch); }
    void clear() { storage_->clear(); }
    ZnString& erase(int start = 0, int count = -1) {
        return storage_->erase(place(start), length_of(count)), *this;
    }
    void swap(ZnString& other) { std::swap(storage_, other.storage_); }

    // A null text leaves the string as it is.
    ZnString& operator=(const Ch* text) { return assign_text(text, 0); }
    ZnString& operator=(const ZnString& s) { return *storage_ = *s.storage_, *this; }
    ZnString& operator=(const Std& s) { return *storage_ = s, *this; }
    ZnString& operator=(Ch ch) { return storage_->assign(1, ch), *this; }
    ZnString& assign(const Ch* text, int n = -1) {
        return text && n == 0 ? erase() : assign_text(text, n);
    }
    ZnString& assign(const ZnString& s, int start = 0, int count = -1) {
        return storage_->assign(part(s, start, count)), *this;
    }
    ZnString& assign(const Std& s, int start = 0, int count = -1) {
        return storage_->assign(part(s, start, count)), *this;
    }
    ZnString& assign(int n, Ch ch) { return storage_->assign(n, ch), *this; }

    void push_back(Ch ch) { storage_->push_back(ch); }
    void push_back(const Ch* text) {
        if (text) storage_->append(text);
    }
    void push_back(const ZnString& s) { storage_->append(*s.storage_); }
    void push_back(const Std& s) { storage_->append(s); }
    void push_front(Ch ch) { storage_->insert(0, 1, ch); }
    void push_front(Text text) { storage_->insert(0, text); }

    ZnString& insert(int pos, Text text) { return storage_->insert(place(pos), text), *this; }
    ZnString& insert(int pos, const Ch* text, int n) {
        return storage_->insert(place(pos), text, n), *this;
    }
    ZnString& insert(int pos, Text text, int start, int count) {
        return storage_->insert(place(pos), part(text, start, count)), *this;
    }
    ZnString& insert(int pos, int n, Ch ch) { return storage_->insert(place(pos), n, ch), *this; }

    ZnString& append(Text text) { return storage_->append(text), *this; }
    ZnString& append(const Ch* text, int n) { return storage_->append(text, n), *this; }
    ZnString& append(Text text, int start, int count) {
        return storage_->append(part(text, start, count)), *this;
    }
    ZnString& append(int n, Ch ch) { return storage_->append(n, ch), *this; }
    ZnString& operator+=(Text text) { return append(text); }
    ZnString& operator+=(Ch ch) { return storage_->push_back(ch), *this; }

    ZnString& replace(int start, int count, Text text) {
        return storage_->replace(place(start), length_of(count), text), *this;
    }
    ZnString& replace(int start, int count, const Ch* text, int n) {
        return storage_->replace(place(start), length_of(count), text, n), *this;
    }
    ZnString& replace(int start, int count, Text text, int start2, int count2) {
        return storage_->replace(place(start), length_of(count), part(text, start2, count2)), *this;
    }
    ZnString& replace(int start, int count, int n, Ch ch) {
        return storage_->replace(place(start), length_of(count), n, ch), *this;
    }

    ZnString operator+(Ch ch) const { return ZnString(*this) += ch; }
    ZnString operator+(const Ch* text) const { return ZnString(*this) += text; }
    ZnString operator+(const Std& text) const { return ZnString(*this) += text; }
    ZnString operator+(const ZnString& text) const { return ZnString(*this) += text; }

    // Numbers as text: whole ones in signed decimal, so that 4000000000u becomes "-294967296",
    // others with six digits after the point.
    template <class T>
    requires kNumber<T>
    ZnString& operator=(T number) {
        clear();
        return *this += number;
    }
    template <class T>
    requires kNumber<T>
    ZnString& operator+=(T number) {
        append_number(number);
        return *this;
    }
    template <class T>
    requires kNumber<T>
    ZnString operator+(T number) const {
        return ZnString(*this) += number;
    }
    // The text as a number: 0 when it begins with none, the low bits when it is too long.
    template <class T>
    requires kNumber<T>
    explicit operator T() const {
        T number = 0;
        static constexpr Ch kWhole[] = {'%', 'd', 0}, kReal[] = {'%', 'f', 0};
        platform::scan(c_str(), std::is_integral_v<T> ? kWhole : kReal, &number);
        return number;
    }

    int compare(Text text) const { return View(*storage_).compare(text); }
    int compare(int start, int count, Text text) const {
        return part(*this, start, count).compare(text);
    }
    int compare(int start, int count, Text text, int start2, int count2) const {
        return part(*this, start, count).compare(part(text, start2, count2));
    }
    int compare(int start, int count, const Ch* text, int n) const {
        return part(*this, start, count).compare(View(text, n));
    }
    // Without regard to the case of A to Z; a null text counts as empty.
    int compare_nocase(const Ch* text) const { return compare_folded(*storage_, view(text, 0)); }
    int compare_nocase(const ZnString& s) const { return compare_folded(*storage_, *s.storage_); }
    int compare_nocase(const Std& s) const { return compare_folded(*storage_, s); }
    int compare_nocase(int start, int count, const Ch* text, int n = 0) const {
        return compare_folded(part(*this, start, count), view(text, n));
    }
    int compare_nocase(int start, int count, const ZnString& s, int start2 = 0,
                       int count2 = -1) const {
        return compare_folded(part(*this, start, count), part(s, start2, count2));
    }
    int compare_nocase(int start, int count, const Std& s, int start2 = 0, int count2 = -1) const {
        return compare_folded(part(*this, start, count), part(s, start2, count2));
    }

    bool operator==(const Ch* text) const { return *storage_ == text; }
    bool operator==(const Std& s) const { return *storage_ == s; }
    bool operator==(const ZnString& s) const { return *storage_ == *s.storage_; }
    std::strong_ordering operator<=>(const Ch* text) const { return compare(text) <=> 0; }
    std::strong_ordering operator<=>(const Std& s) const { return compare(s) <=> 0; }
    std::strong_ordering operator<=>(const ZnString& s) const { return compare(s) <=> 0; }

#define ZN_STRING_SEARCH(name, from)                                                              \
    int name(Ch ch, int start = from) const { return position(storage_->name(ch, start)); }       \
    int name(Text text, int start = from) const { return position(storage_->name(text, start)); } \
    int name(const Ch* text, int start, int n) const {                                            \
        return position(storage_->name(text, start, n));                                          \
    }
    ZN_STRING_SEARCH(find, 0)
    ZN_STRING_SEARCH(rfind, -1)
    ZN_STRING_SEARCH(find_first_of, 0)
    ZN_STRING_SEARCH(find_first_not_of, 0)
    ZN_STRING_SEARCH(find_last_of, -1)
    ZN_STRING_SEARCH(find_last_not_of, -1)
#undef ZN_STRING_SEARCH

    ZnString substr(int start, int count = -1) const { return ZnString(*this, start, count); }
    // The count comes first: `count` characters from `start`.
    ZnString subleft(int count, int start = 0) const { return ZnString(*this, start, count); }
    // `count` characters that end `from_end` characters before the end.
    ZnString subright(int count, int from_end = 0) const {
        return ZnString(*this, length() - count - from_end, count);
    }

    // Both return the number of characters written.
    template <class... Args>
    int format(const Ch* pattern, const Args&... args) {
        const platform::FormatArg list[] = {platform::FormatArg(args)..., platform::FormatArg(0)};
        Std made;  // an argument may point into this string
        const int length = platform::append_formatted(made, pattern, {list, sizeof...(args)});
        storage_->swap(made);
        return length;
    }
    template <class... Args>
    int append_format(const Ch* pattern, const Args&... args) {
        const platform::FormatArg list[] = {platform::FormatArg(args)..., platform::FormatArg(0)};
        Std made;
        const int length = platform::append_formatted(made, pattern, {list, sizeof...(args)});
        storage_->append(made);
        return length;
    }
    template <class... Targets>
    int scan(const Ch* pattern, Targets*... targets) const {
        return platform::scan(c_str(), pattern, targets...);
    }

    // These change only the letters A to Z.
    void upper() {
        for (Ch& c : *storage_) c = c >= 'a' && c <= 'z' ? c - 32 : c;
    }
    void lower() {
        for (Ch& c : *storage_) c = folded(c);
    }
    // Removes every blank, also those between words.
    void trim() { std::erase(*storage_, Ch(' ')); }
    // These leave a text of nothing but blanks as it is.
    void trimleft() {
        const size_t first = storage_->find_first_not_of(Ch(' '));
        if (first != Std::npos) storage_->erase(0, first);
    }
    void trimright() {
        const size_t last = storage_->find_last_not_of(Ch(' '));
        if (last != Std::npos) storage_->resize(last + 1);
    }

 private:
    static size_t length_of(int count) { return count < 0 ? Std::npos : count; }
    static int position(size_t found) { return found == Std::npos ? -1 : static_cast<int>(found); }
    static size_t place_in(View text, int position) {
        return std::min<size_t>(std::max(position, 0), text.size());
    }
    size_t place(int position) const { return place_in(*storage_, position); }
    static View part(Text text, int start, int count) {
        return text.substr(place_in(text, start), length_of(count));
    }
    static View view(const Ch* text, int n) {
        return !text ? View() : n > 0 ? View(text, n) : View(text);
    }
    static Ch folded(Ch c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; }

    static int compare_folded(View a, View b) {
        for (size_t i = 0; i < a.size() && i < b.size(); ++i) {
            const int order = std::char_traits<Ch>::lt(folded(a[i]), folded(b[i]))   ? -1
                              : std::char_traits<Ch>::lt(folded(b[i]), folded(a[i])) ? 1
                                                                                     : 0;
            if (order) return order;
        }
        return a.size() < b.size() ? -1 : a.size() > b.size();
    }

    ZnString& assign_text(const Ch* text, int n) {
        if (text && n > 0) storage_->assign(text, n);
        if (text && n <= 0) storage_->assign(text);
        return *this;
    }

    template <class T>
    void append_number(T number) {
        static constexpr Ch kReal[] = {'%', 'f', 0}, kLong[] = {'%', 'I', '6', '4', 'd', 0},
                            kInt[] = {'%', 'd', 0};
        append_format(std::is_floating_point_v<T> ? kReal : sizeof(T) > 4 ? kLong : kInt, number);
    }

    Std* storage_;  // the only member: another kind of storage wouldn't change the layout
};

extern template class ZnString<char16_t>;
extern template class ZnString<char>;

using ZnStringW = ZnString<char16_t>;
using ZnStringA = ZnString<char>;

}  // namespace zn
