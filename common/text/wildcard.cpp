#include "common/text/wildcard.h"

namespace zn {
namespace {

using View = std::u16string_view;

char16_t upper(char16_t c) { return c >= 'a' && c <= 'z' ? c - 32 : c; }

// Whether the class that begins with the '[' at `at` holds `c`. Moves `at` past the ']'. A class
// without a ']' holds nothing.
bool in_class(View pattern, size_t& at, char16_t c) {
    size_t i = at + 1;
    const bool wanted = i >= pattern.size() || pattern[i] != '!';
    if (!wanted) ++i;
    const size_t end = pattern.find(']', i + 1);  // a ']' in the first place is a member
    if (end == View::npos) return false;
    at = end + 1;
    for (; i < end; ++i) {
        if (i + 2 < end && pattern[i + 1] == '-' && pattern[i] < pattern[i + 2]) {
            if (c >= pattern[i] && c <= pattern[i + 2]) return wanted;
            i += 2;
        } else if (c == pattern[i]) {
            return wanted;
        }
    }
    return !wanted;
}

}  // namespace

// When the text doesn't fit what follows a '*', both functions let that '*' stand for one more
// character and try again. They do this only with the last '*' that they have reached. To lengthen
// an earlier one wouldn't help: the last '*' would only begin later, and have fewer places to try.
// So the functions need at most as many steps as the pattern's length times the text's.

int ptmatch(const char16_t* pattern, const char16_t* text, uint32_t flags) {
    const View name = text;
    const bool hidden = flags & kMatchHiddenDot && name.starts_with('.');
    const auto same = [flags](char16_t a, char16_t b) {
        return a == b || (flags & kMatchIgnoreCase && upper(a) == upper(b));
    };
    const char16_t* behind_star = nullptr;
    size_t retry = 0;
    for (size_t at = 0;;) {
        if (*pattern == '*') {
            if (hidden && at == 0) return 1;
            // In a run such as "**" or "*?", each sign after the first '*' stands for exactly one
            // character. But at the end of the text, a further '*' stands for none: "a**" matches
            // "a".
            for (++pattern; *pattern == '?' || *pattern == '*'; ++pattern, ++at) {
                if (*pattern == '?' && at >= name.size()) return 1;
            }
            if (!*pattern) return 0;
            behind_star = pattern;
            retry = at;
        }
        if (!*pattern && at == name.size()) return 0;
        const bool fits =
            at < name.size() && (*pattern == '?' ? !(hidden && at == 0) : same(*pattern, name[at]));
        if (fits) {
            ++pattern;
            ++at;
        } else {
            if (!behind_star || retry >= name.size()) return 1;
            pattern = behind_star;
            at = ++retry;
        }
    }
}

bool name_match(View pattern, View name) {
    size_t p = 0, at = 0;
    size_t behind_star = View::npos, retry = 0;
    while (at < name.size()) {
        if (p < pattern.size() && pattern[p] == '*') {
            for (++p; p < pattern.size() && (pattern[p] == '?' || pattern[p] == '*'); ++p) {
                if (pattern[p] == '?' && at < name.size()) ++at;
            }
            if (p == pattern.size()) return true;
            behind_star = p;
            retry = at;
            continue;
        }
        bool fits = false;
        if (p < pattern.size() && pattern[p] == '[') {
            fits = in_class(pattern, p, name[at]);
        } else if (p < pattern.size()) {
            fits = pattern[p] == '?' || pattern[p] == name[at];
            ++p;
        }
        if (fits) {
            ++at;
        } else {
            if (behind_star == View::npos) return false;
            p = behind_star;
            at = ++retry;
        }
    }
    while (p < pattern.size() && pattern[p] == '*') ++p;
    return p == pattern.size();
}

}  // namespace zn
