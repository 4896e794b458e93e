// The search page's share of the frame's panels and controls.
#pragma once

#include <span>
#include <string_view>

#include "app/console/panel_table.h"

namespace zn {

std::span<const PanelRow> search_panels();
CWnd* new_search_ctrl(std::u16string_view name);  // null unless the search page has a class for it

}  // namespace zn
