// Inside of the menus: what an HMENU stands for.
#pragma once

#include "platform/desktop/menus/menu.h"

namespace platform {

struct MenuItem {
    uint32_t flags;
    uint32_t id;
    std::u16string text;
    std::unique_ptr<CMenu> sub_menu;

    bool can_be_chosen() const { return !(flags & (MF_SEPARATOR | MF_GRAYED)); }
};

struct Menu {
    std::vector<MenuItem> items;
};

}  // namespace platform
