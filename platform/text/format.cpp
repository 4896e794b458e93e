#include "platform/text/format.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string_view>

#include "platform/text/utf.h"

namespace platform {
namespace {

struct Spec {
    bool left = false, plus = false, blank = false, zero = false, alternate = false;
    int width = 0;
    int precision = -1;
    int bits = 32;
    char conversion = 0;
};

// The largest width and precision, so that a broken argument for `*` can't fill the memory. No
// pattern of the suite comes near it.
constexpr int kWidest = 1 << 20;

template <class Char>
class Formatter {
 public:
    Formatter(std::basic_string<Char>& out, std::span<const FormatArg> args)
        : out_(out), args_(args) {}

    void run(const Char* p) {
        while (*p) {
            const Char* start = p;
            while (*p && *p != '%') ++p;
            out_.append(start, p);
            if (!*p) return;
            ++p;
            if (*p == '%') {
                out_.push_back(*p++);
                continue;
            }
            Spec spec;
            p = parse(p, spec);
            if (spec.conversion) put(spec);
        }
    }

 private:
    // The next argument, or null when the pattern asks for more than there are.
    const FormatArg* next() { return used_ < args_.size() ? &args_[used_++] : nullptr; }

    int next_int() {
        const FormatArg* arg = next();
        return arg ? std::clamp(static_cast<int>(integer(*arg)), -kWidest, kWidest) : 0;
    }

    const Char* parse(const Char* p, Spec& spec) {
        for (;; ++p) {
            if (*p == '-') {
                spec.left = true;
            } else if (*p == '+') {
                spec.plus = true;
            } else if (*p == ' ') {
                spec.blank = true;
            } else if (*p == '0') {
                spec.zero = true;
            } else if (*p == '#') {
                spec.alternate = true;
            } else {
                break;
            }
        }
        p = parse_count(p, spec.width);
        if (spec.width < 0) {
            spec.left = true;
            spec.width = -spec.width;
        }
        if (*p == '.') p = parse_count(p + 1, spec.precision = 0);
        p = parse_length(p, spec.bits);
        if (*p) spec.conversion = static_cast<char>(*p++);
        return p;
    }

    const Char* parse_count(const Char* p, int& count) {
        if (*p == '*') {
            count = next_int();
            return p + 1;
        }
        for (; *p >= '0' && *p <= '9'; ++p) count = std::min(count * 10 + (*p - '0'), kWidest);
        return p;
    }

    static const Char* parse_length(const Char* p, int& bits) {
        if (p[0] == 'I' && p[1] == '6' && p[2] == '4') {
            bits = 64;
            return p + 3;
        }
        if (p[0] == 'I' && p[1] == '3' && p[2] == '2') return p + 3;
        if (p[0] == 'l' && p[1] == 'l') {
            bits = 64;
            return p + 2;
        }
        if (p[0] == 'h' && p[1] == 'h') {
            bits = 8;
            return p + 2;
        }
        if (*p == 'h') {
            bits = 16;
            return p + 1;
        }
        if (*p == 'z' || *p == 'j' || *p == 't') {
            bits = 64;
            return p + 1;
        }
        return *p == 'l' || *p == 'w' || *p == 'L' ? p + 1 : p;
    }

    static uint64_t integer(const FormatArg& arg) {
        switch (arg.kind()) {
            case FormatArg::Kind::kReal:
                return std::abs(arg.real()) < 9e18 ? static_cast<int64_t>(arg.real()) : 0;
            case FormatArg::Kind::kWide:
            case FormatArg::Kind::kNarrow:
                return 0;
            default:
                return arg.number();
        }
    }

    static double real(const FormatArg& arg) {
        if (arg.kind() == FormatArg::Kind::kReal) return arg.real();
        const uint64_t number = integer(arg);
        return arg.kind() == FormatArg::Kind::kSigned ? static_cast<int64_t>(number) : number;
    }

    void put(const Spec& spec) {
        const FormatArg* arg = next();
        if (!arg) return;
        switch (spec.conversion) {
            case 'd':
            case 'i':
                return put_signed(*arg, spec);
            case 'u':
                return put_unsigned(*arg, spec, 10);
            case 'x':
            case 'X':
                return put_unsigned(*arg, spec, 16);
            case 'o':
                return put_unsigned(*arg, spec, 8);
            case 'p':
                return put_pointer(*arg, spec);
            case 'c':
            case 'C':
                return put_char(*arg, spec);
            case 's':
            case 'S':
                return put_text(*arg, spec);
            case 'e':
            case 'E':
            case 'f':
            case 'F':
            case 'g':
            case 'G':
                return put_real(real(*arg), spec);
        }
    }

    void put_signed(const FormatArg& arg, const Spec& spec) {
        const int unused = 64 - spec.bits;
        const int64_t value = static_cast<int64_t>(integer(arg) << unused) >> unused;
        const uint64_t size = value < 0 ? 0 - static_cast<uint64_t>(value) : value;
        put_digits(value < 0 ? "-" : spec.plus ? "+" : spec.blank ? " " : "", size, spec, 10);
    }

    void put_unsigned(const FormatArg& arg, const Spec& spec, int base) {
        const uint64_t value = integer(arg) & (~uint64_t{0} >> (64 - spec.bits));
        const char* prefix = "";
        if (spec.alternate && value) {
            if (base == 16) prefix = spec.conversion == 'X' ? "0X" : "0x";
            if (base == 8) prefix = "0";
        }
        put_digits(prefix, value, spec, base);
    }

    void put_pointer(const FormatArg& arg, const Spec& spec) {
        Spec hex = spec;
        hex.conversion = 'X';
        hex.precision = 2 * sizeof(void*);
        put_digits("", integer(arg), hex, 16);
    }

    void put_digits(std::string_view prefix, uint64_t value, const Spec& spec, int base) {
        char digits[24];
        char* end = std::to_chars(digits, digits + sizeof digits, value, base).ptr;
        if (spec.conversion == 'X') std::transform(digits, end, digits, upper);
        if (value == 0 && spec.precision == 0) end = digits;
        const int length = static_cast<int>(end - digits);
        int zeros = std::max(0, spec.precision - length);
        const int rest = spec.width - zeros - length - static_cast<int>(prefix.size());
        if (spec.zero && !spec.left && spec.precision < 0) zeros += std::max(0, rest);
        put_number(prefix, zeros, {digits, static_cast<size_t>(length)}, spec);
    }

    void put_real(double value, const Spec& spec) {
        const int precision = spec.precision < 0 ? 6 : std::min(spec.precision, 500);
        const char kind = static_cast<char>(spec.conversion | 0x20);
        const auto style = kind == 'f'   ? std::chars_format::fixed
                           : kind == 'e' ? std::chars_format::scientific
                                         : std::chars_format::general;
        char digits[1024];  // the largest double has 309 digits before the point
        char* end = std::to_chars(digits, digits + sizeof digits, std::abs(value), style,
                                  kind == 'g' && precision == 0 ? 1 : precision)
                        .ptr;
        if (spec.conversion != kind) std::transform(digits, end, digits, upper);
        const std::string_view prefix = std::signbit(value) ? "-"
                                        : spec.plus         ? "+"
                                        : spec.blank        ? " "
                                                            : "";
        const int rest =
            spec.width - static_cast<int>(end - digits) - static_cast<int>(prefix.size());
        const int zeros = spec.zero && !spec.left && std::isfinite(value) ? std::max(0, rest) : 0;
        put_number(prefix, zeros, {digits, static_cast<size_t>(end - digits)}, spec);
    }

    void put_number(std::string_view prefix, int zeros, std::string_view digits, const Spec& spec) {
        const size_t length = prefix.size() + zeros + digits.size();
        pad(length, spec, false);
        out_.append(prefix.begin(), prefix.end());
        out_.append(zeros, '0');
        out_.append(digits.begin(), digits.end());
        pad(length, spec, true);
    }

    void put_char(const FormatArg& arg, const Spec& spec) {
        const auto unit = static_cast<char16_t>(integer(arg));
        pad(1, spec, false);
        if constexpr (sizeof(Char) == 1) {
            if (unit < 0x80 || arg.kind() == FormatArg::Kind::kSigned) {
                out_.push_back(static_cast<char>(unit));
            } else {
                out_ += to_utf8({&unit, 1});
            }
        } else {
            out_.push_back(unit);
        }
        pad(1, spec, true);
    }

    void put_text(const FormatArg& arg, const Spec& spec) {
        // Holds a number's digits, or a text converted from the other character type, until it is
        // appended.
        std::basic_string<Char> made;
        std::basic_string_view<Char> text;
        if (arg.kind() == FormatArg::Kind::kWide) {
            text = view(arg.wide(), spec, made);
        } else if (arg.kind() == FormatArg::Kind::kNarrow) {
            text = view(arg.narrow(), spec, made);
        } else {
            Formatter<Char>(made, {&arg, 1}).put(number_spec(arg));
            text = made;
        }
        pad(text.size(), spec, false);
        out_.append(text);
        pad(text.size(), spec, true);
    }

    static Spec number_spec(const FormatArg& arg) {
        Spec spec;
        spec.bits = 64;
        spec.conversion = arg.kind() == FormatArg::Kind::kReal       ? 'f'
                          : arg.kind() == FormatArg::Kind::kUnsigned ? 'u'
                                                                     : 'd';
        return spec;
    }

    // Reads no more units than the precision allows, so a text with a precision need not be
    // terminated.
    template <class From>
    static std::basic_string_view<Char> view(const From* text, const Spec& spec,
                                             std::basic_string<Char>& made) {
        static constexpr From kNull[] = {'(', 'n', 'u', 'l', 'l', ')', 0};
        if (!text) text = kNull;
        size_t length = 0;
        while ((spec.precision < 0 || length < static_cast<size_t>(spec.precision)) &&
               text[length]) {
            ++length;
        }
        if constexpr (std::is_same_v<From, Char>) {
            return {text, length};
        } else if constexpr (sizeof(Char) == 1) {
            made = to_utf8({text, length});
        } else {
            made = to_utf16({text, length});
        }
        return made;
    }

    void pad(size_t length, const Spec& spec, bool behind) {
        if (spec.left == behind && length < static_cast<size_t>(spec.width)) {
            out_.append(spec.width - length, ' ');
        }
    }

    static char upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; }

    std::basic_string<Char>& out_;
    std::span<const FormatArg> args_;
    size_t used_ = 0;
};

template <class Char>
int append(std::basic_string<Char>& out, const Char* pattern, std::span<const FormatArg> args) {
    const size_t before = out.size();
    out.reserve(before + std::char_traits<Char>::length(pattern) + 16 * args.size());
    Formatter<Char>(out, args).run(pattern);
    return static_cast<int>(out.size() - before);
}

}  // namespace

int append_formatted(std::u16string& out, const char16_t* pattern,
                     std::span<const FormatArg> args) {
    return append(out, pattern, args);
}

int append_formatted(std::string& out, const char* pattern, std::span<const FormatArg> args) {
    return append(out, pattern, args);
}

}  // namespace platform
