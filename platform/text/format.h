// The suite's formatter: printf-like patterns, in UTF-16 and in UTF-8, always in the "C" locale.
//
// %s, %ls and %hs are the same: each prints wide text and narrow text, in patterns of both kinds.
// %I64d, %I64u, %I64x and %lld take 64 bits, %ld takes 32. The arguments bring their types along: a
// wrong one prints wrong text, a missing one prints nothing, and neither crashes. Text from outside
// is an argument, never a pattern.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

namespace platform {

class FormatArg {
 public:
    enum class Kind { kSigned, kUnsigned, kReal, kWide, kNarrow, kPointer };

    template <class T>
    requires std::is_integral_v<T> || std::is_enum_v<T>
    FormatArg(T value)
        : kind_(std::is_signed_v<T> ? Kind::kSigned : Kind::kUnsigned),
          number_(static_cast<uint64_t>(value)) {}
    FormatArg(double value) : kind_(Kind::kReal), real_(value) {}
    // A null text prints as "(null)".
    FormatArg(const char16_t* text) : kind_(Kind::kWide), wide_(text) {}
    FormatArg(const char* text) : kind_(Kind::kNarrow), narrow_(text) {}
    FormatArg(const std::u16string& text) : FormatArg(text.c_str()) {}
    FormatArg(const std::string& text) : FormatArg(text.c_str()) {}
    FormatArg(const void* pointer)
        : kind_(Kind::kPointer), number_(reinterpret_cast<uintptr_t>(pointer)) {}

    Kind kind() const { return kind_; }
    uint64_t number() const { return number_; }
    double real() const { return real_; }
    const char16_t* wide() const { return wide_; }
    const char* narrow() const { return narrow_; }

 private:
    Kind kind_;
    union {
        uint64_t number_;
        double real_;
        const char16_t* wide_;
        const char* narrow_;
    };
};

// Append to `out` and return the number of characters appended.
int append_formatted(std::u16string& out, const char16_t* pattern, std::span<const FormatArg> args);
int append_formatted(std::string& out, const char* pattern, std::span<const FormatArg> args);

template <class... Args>
std::u16string format(const char16_t* pattern, const Args&... args) {
    const FormatArg list[] = {FormatArg(args)..., FormatArg(0)};
    std::u16string out;
    append_formatted(out, pattern, {list, sizeof...(args)});
    return out;
}

// An argument of a type from std makes the compiler consider std::format, too. With `Args&&`,
// both functions take the arguments equally well, and this one is chosen because its pattern needs
// no conversion.
template <class... Args>
std::string format(const char* pattern, Args&&... args) {
    const FormatArg list[] = {FormatArg(args)..., FormatArg(0)};
    std::string out;
    append_formatted(out, pattern, {list, sizeof...(args)});
    return out;
}

}  // namespace platform
