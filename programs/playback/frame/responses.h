// What the console does with each answer, notification and setting of a recorder.
#pragma once

#include <span>

#include "app/console/answers.h"

namespace zn {

std::span<const AnswerRow> playback_answers();
std::span<const SettingsRow> playback_settings();

}  // namespace zn
