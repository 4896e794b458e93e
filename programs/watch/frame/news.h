// What the console does with each answer and notification of a recorder.
#pragma once

#include <span>

#include "app/console/answers.h"

namespace zn {

std::span<const AnswerRow> watch_answers();

}  // namespace zn
