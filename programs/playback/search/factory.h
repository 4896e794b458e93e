// The search page's share of the frame's factory. Both answer null for a name that is not theirs.
#pragma once

#include <string_view>

#include "gui/engine/panels/panel.h"

namespace zn {

Panel* new_search_panel(std::u16string_view name);
CWnd* new_search_ctrl(std::u16string_view name);

}  // namespace zn
