// What the recorders answer and tell, and who in the console takes it.
#pragma once

#include <span>

#include "app/console/answers.h"

namespace zn {

std::span<const AnswerRow> playback_answers();
std::span<const SettingsRow> playback_settings();

}  // namespace zn
