// The search page's share of the frame's panels and controls.
#pragma once

#include <span>
#include <string_view>

#include "app/console/panel_table.h"

namespace zn {

std::span<const PanelRow> search_panels();
CWnd* new_search_ctrl(std::u16string_view name);  // null for a control of another page

}  // namespace zn
