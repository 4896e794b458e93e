#include "gui/res/elements/res_wrap.h"

#include "common/text/value_text.h"
#include "gui/res/ids.h"

namespace zn {
namespace {

template <class Value>
Value read(int (*parse)(const char16_t*, Value*, int, Value), const char16_t* text) {
    Value value{};
    parse(text, &value, 1, Value{});
    return value;
}

}  // namespace

ResWrap::~ResWrap() { forget_element(GetId(), this); }

int ResWrap::is(const char16_t* name, const char16_t* word) const {
    return res::same_word(text(name), word);
}

int ResWrap::boolean(const char16_t* name) const { return read(Str2Bool, text(name)); }
int ResWrap::integer(const char16_t* name) const { return read(Str2Int, text(name)); }
uint32_t ResWrap::number(const char16_t* name) const { return read(Str2Uint, text(name)); }
RECT ResWrap::rectangle(const char16_t* name) const { return read(Str2Rect, text(name)); }
SIZE ResWrap::size(const char16_t* name) const { return read(Str2Size, text(name)); }
COLORREF ResWrap::colour(const char16_t* name) const { return read(Str2Color, text(name)); }

ResRule ResWrap::rule(const char16_t* name) const {
    ResRule rule;
    Str2ResRule(text(name), &rule);
    return rule;
}

ResRcRule ResWrap::placement(const char16_t* name) const {
    ResRcRule rule;
    Str2ResRcRule(text(name), &rule);
    return rule;
}

std::vector<std::u16string> ResWrap::words(const char16_t* name) const {
    return res::split(text(name), u", \t\r\n");
}

}  // namespace zn
