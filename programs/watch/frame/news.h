// What the watch console does with the answers and notifications of a recorder, besides what every
// live console does (app/console/live/news.h).
#pragma once

#include <span>

#include "app/console/answers.h"

namespace zn {

std::span<const AnswerRow> watch_answers();

}  // namespace zn
