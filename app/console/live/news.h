// The tables (answers.h) that all live consoles use. They take what recorders tell of their cameras
// and alarm contacts, of names, and of the user's rights. When a console's own tables name the same
// answer, their functions are called after these.
#pragma once

#include <span>

#include "app/console/answers.h"

namespace zn {

std::span<const AnswerRow> live_answers();
std::span<const SettingsRow> live_settings();

// False for an answer about a user who has logged out meanwhile.
bool is_about_user(const AppCtx& recorder, const PKB_USER_PMS_RSP& answer);

}  // namespace zn
