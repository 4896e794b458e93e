#include "gui/controls/lists/columns.h"

#include "gui/controls/lists/list_ctrl.h"
#include "gui/engine/loaders/loaders.h"

namespace zn {

void add_columns(const SkinEngine& panel, ControlId id, std::span<const ListColumn> columns) {
    auto* const list = panel.GetCtrl<ListCtrl>(id);
    int index = 0;
    for (const auto& [text_id, width] : columns) {
        if (list) list->InsertColumn(index++, LoadStringW(text_id), LVCFMT_LEFT, width);
    }
}

}  // namespace zn
