// What recorders tell of their cameras and alarm contacts, of names, and of what a user may. A
// console's own tables hear of it afterwards.
#pragma once

#include <span>

#include "app/console/answers.h"

namespace zn {

std::span<const AnswerRow> live_answers();
std::span<const SettingsRow> live_settings();

// False for an answer that comes after its user has gone.
bool is_about_user(const AppCtx& recorder, const PKB_USER_PMS_RSP& answer);

}  // namespace zn
