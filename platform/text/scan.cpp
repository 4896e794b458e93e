#include "platform/text/scan.h"

#include <charconv>
#include <cstring>
#include <limits>

#include "platform/text/utf.h"

namespace platform {
namespace {

template <class Char>
bool is_space(Char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}

int digit_value(int c) {
    if (c >= '0' && c <= '9') return c - '0';
    if (c >= 'a' && c <= 'z') return c - 'a' + 10;
    if (c >= 'A' && c <= 'Z') return c - 'A' + 10;
    return 99;
}

template <class Char>
class Scanner {
 public:
    Scanner(const Char* text, std::span<const ScanTarget> targets)
        : text_(text), targets_(targets) {}

    int run(const Char* p) {
        while (*p) {
            if (is_space(*p)) {
                skip_space();
                ++p;
                continue;
            }
            if (*p != '%') {
                if (*text_ != *p) return result();
                ++text_;
                ++p;
                continue;
            }
            ++p;
            skip_target_ = *p == '*';
            if (skip_target_) ++p;
            width_ = 0;
            while (*p >= '0' && *p <= '9') width_ = width_ * 10 + (*p++ - '0');
            if (!width_) width_ = std::numeric_limits<int>::max();
            p = skip_length(p);
            if (!*p) return fields_;
            const Char conversion = *p++;
            const Char* set = p;
            if (conversion == '[') p = set_end(p);
            if (!field(conversion, set, p)) return result();
            if (!*p && conversion == '[') break;
        }
        return fields_;
    }

 private:
    // The number of fields that were read, or -1 when the text ended before the first one.
    int result() const { return fields_ == 0 && !read_ && !*text_ ? -1 : fields_; }

    static const Char* skip_length(const Char* p) {
        if (p[0] == 'I' && ((p[1] == '6' && p[2] == '4') || (p[1] == '3' && p[2] == '2')))
            return p + 3;
        while (*p == 'h' || *p == 'l' || *p == 'L' || *p == 'w') ++p;
        return p;
    }

    // The place after the closing bracket of a set. A "]" that comes first belongs to the set.
    static const Char* set_end(const Char* p) {
        if (*p == '^') ++p;
        if (*p == ']') ++p;
        while (*p && *p != ']') ++p;
        return *p ? p + 1 : p;
    }

    void skip_space() {
        while (is_space(*text_)) ++text_;
    }

    bool field(Char conversion, const Char* set, const Char* set_end) {
        switch (conversion) {
            case '%':
                skip_space();
                return *text_ == '%' && ++text_;
            case 'd':
            case 'u':
                return integer(10);
            case 'i':
                return integer(0);
            case 'x':
            case 'X':
            case 'p':
                return integer(16);
            case 'o':
                return integer(8);
            case 'e':
            case 'E':
            case 'f':
            case 'g':
            case 'G':
                return real();
            case 'c':
            case 'C':
                if (width_ == std::numeric_limits<int>::max()) width_ = 1;
                return text([](Char) { return true; });
            case 's':
            case 'S':
                skip_space();
                return text([](Char c) { return !is_space(c); });
            case '[':
                return text([=](Char c) { return in_set(c, set, set_end); });
        }
        return false;
    }

    static bool in_set(Char c, const Char* p, const Char* end) {
        const bool wanted = *p != '^';
        if (!wanted) ++p;
        const Char* first = p;
        for (; p < end && (*p != ']' || p == first); ++p) {
            if (p[1] == '-' && p + 2 < end && p[2] != ']') {
                if (c >= p[0] && c <= p[2]) return wanted;
                p += 2;
            } else if (c == *p) {
                return wanted;
            }
        }
        return !wanted;
    }

    bool integer(int base) {
        skip_space();
        const Char* p = text_;
        const Char* end = limit(p);
        const bool negative = p < end && *p == '-';
        if (p < end && (*p == '-' || *p == '+')) ++p;
        if ((base == 16 || base == 0) && end - p > 2 && p[0] == '0' && (p[1] | 0x20) == 'x' &&
            digit_value(p[2]) < 16) {
            p += 2;
            base = 16;
        } else if (base == 0) {
            base = p < end && *p == '0' ? 8 : 10;
        }
        uint64_t value = 0;
        const Char* digits = p;
        for (; p < end && digit_value(*p) < base; ++p) value = value * base + digit_value(*p);
        if (p == digits) return false;
        text_ = p;
        return store(negative ? 0 - value : value, negative ? -static_cast<double>(value) : value);
    }

    bool real() {
        skip_space();
        std::string ascii;
        const Char* end = limit(text_);
        for (const Char* p = text_; p < end && *p < 0x80; ++p) {
            ascii.push_back(static_cast<char>(*p));
        }
        const char* start = ascii.c_str();
        const char* number = *start == '+' ? start + 1 : start;
        double value = 0;
        const auto [stop, error] = std::from_chars(number, start + ascii.size(), value);
        if (stop == number) return false;
        text_ += stop - start;
        const bool fits = value > -9e18 && value < 9e18;
        return store(fits ? static_cast<int64_t>(value) : 0, value);
    }

    // Where a number at `p` has to end: after the width of its field, or at the end of the text.
    const Char* limit(const Char* p) const {
        const Char* end = p;
        while (*end && end - p < width_) ++end;
        return end;
    }

    template <class Test>
    bool text(Test belongs) {
        const Char* start = text_;
        while (*text_ && text_ - start < width_ && belongs(*text_)) ++text_;
        return text_ != start && store(std::basic_string_view<Char>(start, text_ - start));
    }

    const ScanTarget* next() {
        read_ = true;
        if (skip_target_ || used_ == targets_.size()) return nullptr;
        ++fields_;
        return &targets_[used_++];
    }

    bool store(uint64_t value, double real) {
        const ScanTarget* target = next();
        if (!target) return true;
        if (target->kind() == ScanTarget::Kind::kInteger) {
            memcpy(target->place(), &value, target->size());  // little-endian: the low bytes
        } else if (target->kind() == ScanTarget::Kind::kReal) {
            const float single = static_cast<float>(real);
            if (target->size() == sizeof single) {
                memcpy(target->place(), &single, sizeof single);
            } else if (target->size() == sizeof real) {
                memcpy(target->place(), &real, sizeof real);
            }
        }
        return true;
    }

    bool store(std::basic_string_view<Char> found) {
        const ScanTarget* target = next();
        if (!target) return true;
        switch (target->kind()) {
            case ScanTarget::Kind::kInteger: {  // %c into one character
                const uint64_t unit = static_cast<std::make_unsigned_t<Char>>(found[0]);
                memcpy(target->place(), &unit, target->size());
                return true;
            }
            case ScanTarget::Kind::kReal:
                return true;
            case ScanTarget::Kind::kWide:
                *static_cast<std::u16string*>(target->place()) = wide(found);
                return true;
            case ScanTarget::Kind::kNarrow:
                *static_cast<std::string*>(target->place()) = narrow(found);
                return true;
            case ScanTarget::Kind::kWideArray:
                fill(static_cast<char16_t*>(target->place()), target->size(), wide(found));
                return true;
            case ScanTarget::Kind::kNarrowArray:
                fill(static_cast<char*>(target->place()), target->size(),
                     std::string(cut_utf8(narrow(found), target->size() - 1)));
                return true;
        }
        return true;
    }

    static std::u16string wide(std::u16string_view text) { return std::u16string(text); }
    static std::u16string wide(std::string_view text) { return to_utf16(text); }
    static std::string narrow(std::string_view text) { return std::string(text); }
    static std::string narrow(std::u16string_view text) { return to_utf8(text); }

    template <class Unit>
    static void fill(Unit* array, size_t size, const std::basic_string<Unit>& text) {
        const size_t length = text.copy(array, size - 1);
        array[length] = 0;
    }

    const Char* text_;
    std::span<const ScanTarget> targets_;
    size_t used_ = 0;
    int fields_ = 0;
    int width_ = 0;
    bool skip_target_ = false;
    bool read_ = false;
};

}  // namespace

int scan_fields(const char16_t* text, const char16_t* pattern,
                std::span<const ScanTarget> targets) {
    return Scanner<char16_t>(text, targets).run(pattern);
}

int scan_fields(const char* text, const char* pattern, std::span<const ScanTarget> targets) {
    return Scanner<char>(text, targets).run(pattern);
}

}  // namespace platform
