// The tables of the frame: its panels except the pages, and the functions that take the recorder's
// answers.
#pragma once

#include <span>

#include "app/console/answers.h"
#include "app/console/panel_table.h"

namespace zn {

std::span<const PanelRow> setup_panels();
std::span<const AnswerRow> setup_answers();  // frame/answers.cpp
std::span<const SettingsRow> setup_settings();

}  // namespace zn
