#include "gui/res/rules.h"

#include <algorithm>
#include <span>

#include "gui/res/node.h"

namespace zn {
namespace {

// In the order of their bits, from kResRatio up.
constexpr std::u16string_view kMarks = u"%!/#@*'";

bool is_digit(char16_t c) { return c >= u'0' && c <= u'9'; }

int32_t take_number(const char16_t*& text) {
    int32_t number = 0;
    for (; is_digit(*text); ++text)
        number = std::min<int32_t>(number * 10 + (*text - u'0'), kResRatio - 1);
    return number;
}

// Each number and each '*' begins the next rule. The marks after it belong to that rule; marks
// before the first rule are ignored. Gives 0 at an unexpected character, and when the text has more
// rules than `rules`.
int scan(const char16_t* text, std::span<ResRule* const> rules, std::u16string_view allowed) {
    size_t begun = 0;
    while (*text) {
        if (*text == u' ' || *text == u',') {
            ++text;
            continue;
        }
        if (!is_digit(*text) && allowed.find(*text) == allowed.npos) return 0;
        if ((is_digit(*text) || *text == u'*') && begun++ == rules.size()) return 0;
        if (is_digit(*text)) {
            rules[begun - 1]->value = take_number(text);
        } else {
            if (begun) rules[begun - 1]->mask |= kResRatio << kMarks.find(*text);
            ++text;
        }
    }
    return 1;
}

}  // namespace

int Str2ResRule(const char16_t* text, ResRule* rule) {
    *rule = {};
    if (!text) return 0;
    rule->value = take_number(text);
    if (*text == u'%') rule->mask = kResRatio;
    return 1;
}

int Str2ResSzRule(const char16_t* text, ResSzRule* rule) {
    *rule = {};
    ResRule* const lengths[] = {&rule->width, &rule->height};
    return text && scan(text, lengths, u"%");
}

int Str2ResRcRule(const char16_t* text, ResRcRule* rule) {
    *rule = {};
    ResRule* const edges[] = {&rule->left, &rule->top, &rule->right, &rule->bottom};
    const int understood = !text || scan(text, edges, kMarks);
    rule->marker = std::ranges::any_of(edges, [](const ResRule* edge) {
        return edge->mask & (kResFixed | kResExtentRatio | kResCentre);
    });
    return understood;
}

int Str2DockSide(const char16_t* text, uint32_t* sides) {
    constexpr std::pair<const char16_t*, ResDockSide> kSides[] = {
        {u"left", kResSideLeft},
        {u"top", kResSideTop},
        {u"right", kResSideRight},
        {u"bottom", kResSideBottom},
        {u"workspace", kResSideWorkspace}};
    *sides = 0;
    for (const std::u16string& word : res::split(text, u"| ")) {
        for (const auto& [name, side] : kSides) {
            if (res::same_word(word.c_str(), name)) *sides |= side;
        }
    }
    return text != nullptr;
}

int Str2Direct(const char16_t* text, uint32_t* direction) {
    constexpr const char16_t* kDirections[] = {u"HORZ",   u"VERT",   u"IHORZ",  u"IVERT",
                                               u"LTDIAG", u"RTDIAG", u"LBDIAG", u"RBDIAG"};
    *direction = 0;
    for (uint32_t i = 0; i < std::size(kDirections); ++i) {
        if (res::same_word(text, kDirections[i])) *direction = i + 1;
    }
    return *direction != 0;
}

}  // namespace zn
