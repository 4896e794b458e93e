// Which class stands behind each panel of the skin:
//
//     constexpr PanelRow kPanels[] = {{u"IDP_TOOL", make_panel<ToolPanel>}, ...
#pragma once

#include "gui/engine/panels/panel.h"

namespace zn {

struct PanelRow {
    const char16_t* name;
    Panel* (*make)();
};

template <class T>
Panel* make_panel() {
    return new T;
}

}  // namespace zn
