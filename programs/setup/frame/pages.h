// The table of pages: from it come the tabs, the navigation and the factory.
#pragma once

#include <span>

namespace zn {

class Panel;

struct PageRow {
    int main, sub;         // its place; 0, 0 for a panel that lies inside a page
    const char16_t* name;  // of the panel in the skin
    const char16_t* tab;   // the text of its tab; null for a page without a tab of its own
    Panel* (*make)();
};

std::span<const PageRow> pages();
const PageRow* page_at(int main, int sub);  // null for a place without a page
Panel* new_page(const char16_t* name);      // null for a name that no row has

}  // namespace zn
