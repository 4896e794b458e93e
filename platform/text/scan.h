// The suite's scanner: scanf-like patterns over wide and narrow text, in the "C" locale.
//
// Each target knows its type, so a number never writes past its variable. Text goes into strings of
// any length, or into arrays, where it is cut to fit and always terminated. A 32-bit target keeps
// the low 32 bits of a longer number.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <type_traits>

namespace platform {

class ScanTarget {
 public:
    enum class Kind { kInteger, kReal, kWide, kNarrow, kWideArray, kNarrowArray };

    template <class T>
    requires std::is_integral_v<T> || std::is_floating_point_v<T>
    ScanTarget(T* value)
        : kind_(std::is_integral_v<T> ? Kind::kInteger : Kind::kReal),
          size_(sizeof(T)),
          place_(value) {}
    ScanTarget(std::u16string* text) : kind_(Kind::kWide), size_(0), place_(text) {}
    ScanTarget(std::string* text) : kind_(Kind::kNarrow), size_(0), place_(text) {}
    template <size_t N>
    ScanTarget(char16_t (*text)[N]) : kind_(Kind::kWideArray), size_(N), place_(text) {}
    template <size_t N>
    ScanTarget(char (*text)[N]) : kind_(Kind::kNarrowArray), size_(N), place_(text) {}

    Kind kind() const { return kind_; }
    size_t size() const { return size_; }  // bytes of a number, places of an array
    void* place() const { return place_; }

 private:
    Kind kind_;
    size_t size_;
    void* place_;
};

// The number of fields read, or -1 when the text ended before the first.
int scan_fields(const char16_t* text, const char16_t* pattern, std::span<const ScanTarget> targets);
int scan_fields(const char* text, const char* pattern, std::span<const ScanTarget> targets);

// scan(text, u"%d,%d", &x, &y)
template <class Char, class... Targets>
int scan(const Char* text, const Char* pattern, Targets*... targets) {
    const ScanTarget list[] = {ScanTarget(targets)..., ScanTarget(static_cast<int*>(nullptr))};
    return scan_fields(text, pattern, {list, sizeof...(targets)});
}

}  // namespace platform
