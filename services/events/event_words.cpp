#include "services/events/event_words.h"

#include "platform/text/format.h"

namespace zn {

const char16_t* event_words(EventKind kind) {
    switch (kind) {
        case kEventMotion:
            return u"Motion detected";
        case kEventAlarmIn:
            return u"Alarm input on";
        case kEventObjectWatch:
            return u"Object detected";
        case kEventVideoLoss:
            return u"No picture";
        case kEventStorage:
            return u"Storage";
    }
    return u"";
}

const char16_t* source_noun(EventKind kind) {
    return kind == kEventAlarmIn ? u"Alarm input" : kCameraNoun;
}

static std::u16string numbered(std::u16string_view noun, int index) {
    return platform::format(u"%s %d", std::u16string(noun), index + 1);
}

// Whether a name tells more than the number. "AI 3" and "AO 1", as a recorder's contacts are called
// at first, tell no more.
static bool says_more(std::u16string_view name, std::u16string_view noun, int index) {
    return !name.empty() && name != numbered(noun, index) && name != numbered(u"AI", index) &&
           name != numbered(u"AO", index);
}

std::u16string name_or_number(std::u16string_view noun, int index, std::u16string_view name) {
    return says_more(name, noun, index) ? std::u16string(name) : numbered(noun, index);
}

std::u16string number_and_name(std::u16string_view noun, int index, std::u16string_view name) {
    const std::u16string number = numbered(noun, index);
    return says_more(name, noun, index) ? number + u" (" + std::u16string(name) + u")" : number;
}

}  // namespace zn
