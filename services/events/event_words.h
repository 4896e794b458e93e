// The words that people read for an event and its source: the same in the live list, the log and
// the mail.
#pragma once

#include <string>
#include <string_view>

#include "media/records/event_kinds.h"

namespace zn {

// "Motion detected".
const char16_t* event_words(EventKind kind);
inline constexpr char16_t kAlarmOutputOn[] = u"Alarm output on";

// "Camera", "Alarm input".
const char16_t* source_noun(EventKind kind);
inline constexpr char16_t kCameraNoun[] = u"Camera", kAlarmOutputNoun[] = u"Alarm output";

// "Door", or "Camera 2" where its owner has not named it.
std::u16string name_or_number(std::u16string_view noun, int index, std::u16string_view name);
// "Camera 2 (Door)".
std::u16string number_and_name(std::u16string_view noun, int index, std::u16string_view name);

}  // namespace zn
