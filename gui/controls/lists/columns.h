// The columns of a list, from a table.
#pragma once

#include <initializer_list>
#include <span>

#include "gui/engine/engine.h"

namespace zn {

struct ListColumn {
    const char16_t* text_id;
    int width;
};

// Nothing happens where the skin lacks the list.
void add_columns(const SkinEngine& panel, ControlId list, std::span<const ListColumn> columns);
inline void add_columns(const SkinEngine& panel, ControlId list,
                        std::initializer_list<ListColumn> columns) {
    add_columns(panel, list, std::span(columns.begin(), columns.size()));
}

}  // namespace zn
