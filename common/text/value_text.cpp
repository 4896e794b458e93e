#include "common/text/value_text.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include "common/text/copy_text.h"

namespace zn {
namespace {

using View = std::u16string_view;

constexpr char16_t kNumbers[] = u", ";

// What separates the texts of a list. A single text is no list: these characters belong to it.
View between_texts(int count) { return count == 1 ? u"" : u"|;"; }

// The pieces of a text between separators, without empty ones.
class Tokens {
 public:
    Tokens(const char16_t* text, View separators) : rest_(text), separators_(separators) { skip(); }

    bool done() const { return rest_.empty(); }
    View next() {
        const View token = rest_.substr(0, rest_.find_first_of(separators_));
        rest_.remove_prefix(token.size());
        skip();
        return token;
    }

 private:
    void skip() {
        rest_.remove_prefix(std::min(rest_.find_first_not_of(separators_), rest_.size()));
    }

    View rest_;
    const View separators_;
};

bool is_space(char16_t c) {
    constexpr View kOthers = u" \u0085\u00A0\u1680\u2028\u2029\u202F\u205F\u3000";
    return (c >= 9 && c <= 13) || (c >= 0x2000 && c <= 0x200A) || kOthers.find(c) != View::npos;
}

char16_t folded(char16_t c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; }

bool equals_nocase(View a, View b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char16_t x, char16_t y) { return folded(x) == folded(y); });
}

// ---- One value from one token

struct Number {
    bool negative = false;
    bool too_long = false;
    uint64_t value = 0;  // its low bits when it is too long
};

// Reads blanks, a sign and digits, and ignores what follows.
Number number_of(View token) {
    Number number;
    size_t i = 0;
    while (i < token.size() && is_space(token[i])) ++i;
    if (i < token.size() && (token[i] == '-' || token[i] == '+'))
        number.negative = token[i++] == '-';
    for (; i < token.size() && token[i] >= '0' && token[i] <= '9'; ++i) {
        const uint64_t digit = token[i] - '0';
        number.too_long |= number.value > (std::numeric_limits<uint64_t>::max() - digit) / 10;
        number.value = number.value * 10 + digit;
    }
    return number;
}

template <class T>
T whole(View token) {
    const Number number = number_of(token);
    return static_cast<T>(number.negative ? 0 - number.value : number.value);
}

// A number whose digits exceed T's largest gives that largest, whatever its sign. Other negative
// numbers wrap around when T is unsigned.
template <class T>
T capped(View token) {
    const Number number = number_of(token);
    constexpr T kLargest = std::numeric_limits<T>::max();
    if (number.too_long || number.value > kLargest) return kLargest;
    return whole<T>(token);
}

int boolean(View token) { return !equals_nocase(token, u"false") && token != u"0"; }

float real(View token) {
    double value = 0;
    platform::scan(std::u16string(token).c_str(), u"%lf", &value);
    return static_cast<float>(value);
}

// ---- Lists

template <class T, class Read>
int read_list(const char16_t* text, View separators, T* values, int count, const T& otherwise,
              Read read) {
    Tokens tokens(text ? text : u"", separators);
    for (int i = 0; i < count; ++i) values[i] = tokens.done() ? otherwise : read(tokens.next());
    return text != nullptr;
}

// Records of several numbers; members that the text does not give are taken from `otherwise`.
template <class T, size_t N>
int read_records(const char16_t* text, T* values, int count, const T& otherwise,
                 int32_t T::* const (&members)[N]) {
    Tokens tokens(text ? text : u"", kNumbers);
    for (int i = 0; i < count; ++i) {
        values[i] = otherwise;
        for (size_t m = 0; m < N && !tokens.done(); ++m) {
            values[i].*members[m] = whole<int32_t>(tokens.next());
        }
    }
    return text != nullptr;
}

constexpr int32_t RECT::* kRectMembers[] = {&RECT::left, &RECT::top, &RECT::right, &RECT::bottom};
constexpr int32_t POINT::* kPointMembers[] = {&POINT::x, &POINT::y};
constexpr int32_t SIZE::* kSizeMembers[] = {&SIZE::cx, &SIZE::cy};

uint32_t hex_color(View digits, uint32_t otherwise) {
    uint32_t red, green, blue;
    if (digits.size() != 6) return otherwise;
    if (platform::scan(std::u16string(digits).c_str(), u"%2x%2x%2x", &red, &green, &blue) != 3) {
        return otherwise;
    }
    return red | green << 8 | blue << 16;
}

COLORREF read_color(Tokens& tokens, COLORREF otherwise) {
    otherwise &= 0xFFFFFF;
    if (tokens.done()) return otherwise;
    const View first = tokens.next();
    if (first.starts_with('#')) return hex_color(first.substr(1), otherwise);
    COLORREF color = whole<uint32_t>(first);
    color += tokens.done() ? otherwise & 0x00FF00 : whole<uint32_t>(tokens.next()) << 8;
    color += tokens.done() ? otherwise & 0xFF0000 : whole<uint32_t>(tokens.next()) << 16;
    return color;
}

}  // namespace

int Str2Bool(const char16_t* text, int* values, int count, int otherwise) {
    return read_list(text, kNumbers, values, count, otherwise, boolean);
}
int Str2Int8(const char16_t* text, int8_t* values, int count, int8_t otherwise) {
    return read_list(text, kNumbers, values, count, otherwise, whole<int8_t>);
}
int Str2Int16(const char16_t* text, int16_t* values, int count, int16_t otherwise) {
    return read_list(text, kNumbers, values, count, otherwise, whole<int16_t>);
}
int Str2Uint16(const char16_t* text, uint16_t* values, int count, uint16_t otherwise) {
    return read_list(text, u",/: ", values, count, otherwise, whole<uint16_t>);
}
int Str2Int(const char16_t* text, int* values, int count, int otherwise) {
    return read_list(text, kNumbers, values, count, otherwise, whole<int>);
}
int Str2Uint(const char16_t* text, unsigned* values, int count, unsigned otherwise) {
    return read_list(text, u",. ", values, count, otherwise, whole<unsigned>);
}
int Str2Int32(const char16_t* text, int32_t* values, int count, int32_t otherwise) {
    return Str2Int(text, values, count, otherwise);
}
int Str2Uint32(const char16_t* text, uint32_t* values, int count, uint32_t otherwise) {
    return read_list(text, u",./ ", values, count, otherwise, capped<uint32_t>);
}
int Str2Int64(const char16_t* text, int64_t* values, int count, int64_t otherwise) {
    return read_list(text, kNumbers, values, count, otherwise, whole<int64_t>);
}
int Str2Uint64(const char16_t* text, uint64_t* values, int count, uint64_t otherwise) {
    return read_list(text, kNumbers, values, count, otherwise, capped<uint64_t>);
}
int Str2Float(const char16_t* text, float* values, int count, float otherwise) {
    return read_list(text, kNumbers, values, count, otherwise, real);
}
int Str2Rect(const char16_t* text, RECT* values, int count, RECT otherwise) {
    return read_records(text, values, count, otherwise, kRectMembers);
}
int Str2Point(const char16_t* text, POINT* values, int count, POINT otherwise) {
    return read_records(text, values, count, otherwise, kPointMembers);
}
int Str2Size(const char16_t* text, SIZE* values, int count, SIZE otherwise) {
    return read_records(text, values, count, otherwise, kSizeMembers);
}

int Str2Color(const char16_t* text, COLORREF* values, int count, COLORREF otherwise) {
    Tokens tokens(text ? text : u"", kNumbers);
    for (int i = 0; i < count; ++i) values[i] = text ? read_color(tokens, otherwise) : otherwise;
    return text != nullptr;
}

int Str2ZnStr(const char16_t* text, ZnStringW* values, int count, const ZnStringW& otherwise) {
    return read_list(text, between_texts(count), values, count, otherwise,
                     [](View token) { return ZnStringW(std::u16string(token)); });
}
int Str2TStr(const char16_t* text, std::u16string* values, int count,
             const std::u16string& otherwise) {
    return read_list(text, between_texts(count), values, count, otherwise,
                     [](View token) { return std::u16string(token); });
}

int Str2Str(const char16_t* text, char16_t** values, int count, const char16_t* otherwise) {
    Tokens tokens(text ? text : u"", between_texts(count));
    for (int i = 0; i < count; ++i) {
        values[i] = !tokens.done() ? new_copy(tokens.next())
                    : otherwise    ? new_copy(otherwise)
                                   : nullptr;
    }
    return text != nullptr;
}

// ---- By type

template <class T, class Reader>
static int read_values(Reader reader, const char16_t* text, void* values, int count,
                       const char16_t* default_text) {
    T otherwise = {};
    reader(default_text, &otherwise, 1, otherwise);
    reader(text, static_cast<T*>(values), count, otherwise);
    return 1;
}

int Str2Data(int type, const char16_t* text, void* values, int count, const char16_t* otherwise) {
    switch (type) {
        case kValueBool:
            return read_values<int>(Str2Bool, text, values, count, otherwise);
        case kValueInt8:
        case kValueUint8:
            return read_values<int8_t>(Str2Int8, text, values, count, otherwise);
        case kValueInt16:
            return read_values<int16_t>(Str2Int16, text, values, count, otherwise);
        case kValueUint16:
            return read_values<uint16_t>(Str2Uint16, text, values, count, otherwise);
        case kValueInt:
        case kValueInt32:
            return read_values<int32_t>(Str2Int32, text, values, count, otherwise);
        case kValueUint:
            return read_values<unsigned>(Str2Uint, text, values, count, otherwise);
        case kValueUint32:
            return read_values<uint32_t>(Str2Uint32, text, values, count, otherwise);
        case kValueInt64:
            return read_values<int64_t>(Str2Int64, text, values, count, otherwise);
        case kValueUint64:
            return read_values<uint64_t>(Str2Uint64, text, values, count, otherwise);
        case kValueFloat:
            return read_values<float>(Str2Float, text, values, count, otherwise);
        case kValueRect:
            return read_values<RECT>(Str2Rect, text, values, count, otherwise);
        case kValuePoint:
            return read_values<POINT>(Str2Point, text, values, count, otherwise);
        case kValueSize:
            return read_values<SIZE>(Str2Size, text, values, count, otherwise);
        case kValueColor:
            return read_values<COLORREF>(Str2Color, text, values, count, otherwise);
        case kValueText:
            Str2Str(text, static_cast<char16_t**>(values), count, otherwise);
            return 1;
        case kValueString:
            Str2TStr(text, static_cast<std::u16string*>(values), count,
                     otherwise ? otherwise : u"");
            return 1;
        case kValueZnString:
            Str2ZnStr(text, static_cast<ZnStringW*>(values), count, otherwise);
            return 1;
    }
    return 0;
}

// `write` appends one value.
template <class T, class Write>
static int write_values(std::u16string& text, const void* values, int count, char16_t separator,
                        Write write) {
    text.clear();
    for (int i = 0; i < count; ++i) {
        if (i) text += separator;
        write(text, static_cast<const T*>(values)[i]);
    }
    return 1;
}

template <class T>
static int write_numbers(std::u16string& text, const void* values, int count) {
    return write_values<T>(text, values, count, ' ', [](std::u16string& out, T value) {
        char digits[24];
        out.append(digits, std::to_chars(digits, std::end(digits), value).ptr);
    });
}

static int write_texts(std::u16string& text, const void* values, int count) {
    const auto* first = static_cast<const char16_t* const*>(values);
    if (count == 1) {
        text = *first ? *first : u"";
        return 1;
    }
    const auto* list = *static_cast<const char16_t* const* const*>(values);
    text.clear();
    for (int i = 0; list && i < count; ++i) {
        if (i && list[i]) text += '|';
        if (list[i]) text += list[i];
    }
    return 1;
}

int Data2Str(int type, std::u16string& text, const void* values, int count) {
    switch (type) {
        case kValueBool:
            write_values<int>(text, values, count, ' ',
                              [](auto& out, int value) { out += value ? u"true" : u"false"; });
            // A blank follows the last boolean, too: "true false ".
            if (count > 0) text += ' ';
            return 1;
        case kValueInt8:
            return write_numbers<int8_t>(text, values, count);
        case kValueUint8:
            return write_numbers<uint8_t>(text, values, count);
        case kValueInt16:
            return write_numbers<int16_t>(text, values, count);
        case kValueUint16:
            return write_numbers<uint16_t>(text, values, count);
        case kValueInt:
        case kValueInt32:
            return write_numbers<int32_t>(text, values, count);
        case kValueUint:
        case kValueUint32:
            return write_numbers<uint32_t>(text, values, count);
        case kValueInt64:
            return write_numbers<int64_t>(text, values, count);
        case kValueUint64:
            return write_numbers<uint64_t>(text, values, count);
        case kValueFloat:
            return write_values<float>(text, values, count, ' ', [](auto& out, float value) {
                out += platform::format(u"%f", value);
            });
        case kValueRect:  // these consist of 32-bit numbers only
            return write_numbers<int32_t>(text, values, count * 4);
        case kValuePoint:
        case kValueSize:
            return write_numbers<int32_t>(text, values, count * 2);
        case kValueColor:
            return write_values<COLORREF>(text, values, count, ' ', [](auto& out, COLORREF color) {
                out += platform::format(u"%u %u %u", color & 0xFF, color >> 8 & 0xFF, color >> 16);
            });
        case kValueText:
            return write_texts(text, values, count);
        case kValueString:
            return write_values<std::u16string>(text, values, count, '|',
                                                [](auto& out, const auto& value) { out += value; });
        case kValueZnString:
            return write_values<ZnStringW>(
                text, values, count, '|', [](auto& out, const auto& value) { out += value.str(); });
    }
    return 0;
}

// ---- Terminated texts

int str_len(const char16_t* text) { return static_cast<int>(View(text).size()); }

void str_left(const char16_t* text, char16_t* out, int count) { str_mid(text, out, 0, count); }

void str_right(const char16_t* text, char16_t* out, int count) {
    const int length = str_len(text);
    str_mid(text, out, length - std::clamp(count, 0, length), count);
}

void str_mid(const char16_t* text, char16_t* out, int start, int count) {
    const View source = text;
    const size_t first = std::min<size_t>(std::max(start, 0), source.size());
    out[source.copy(out, std::max(count, 0), first)] = 0;
}

int str_cmp(const char16_t* a, const char16_t* b) { return View(a).compare(b); }

int str_cmpnc(const char16_t* a, const char16_t* b) {
    while (*a && folded(*a) == folded(*b)) ++a, ++b;
    return folded(*a) - folded(*b);
}

void trim_left(char16_t* text) {
    const char16_t* first = text;
    while (is_space(*first)) ++first;
    while ((*text++ = *first++)) {
    }
}

void trim_right(char16_t* text) {
    size_t length = View(text).size();
    while (length && is_space(text[length - 1])) --length;
    text[length] = 0;
}

}  // namespace zn
