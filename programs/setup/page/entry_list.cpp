#include "programs/setup/page/entry_list.h"

#include "gui/controls/lists/list_ctrl.h"

namespace zn {

void fill_rows(const SkinEngine& panel, ControlId id, const std::vector<EntryRow>& rows,
               int selected) {
    auto* const list = panel.GetCtrl<ListCtrl>(id);
    if (!list) return;
    list->DeleteAllItems();
    for (const EntryRow& texts : rows) {
        const int row = list->InsertItem(list->GetItemCount(), u"");
        int column = 0;
        for (const std::u16string& text : texts) list->SetItemText(row, column++, text);
    }
    if (selected < 0) return;
    constexpr uint32_t kChosen = LVIS_SELECTED | LVIS_FOCUSED;
    list->SetItemState(selected, kChosen, kChosen);
    list->EnsureVisible(selected);
}

int selected_row(const SkinEngine& panel, ControlId id) {
    const auto* const list = panel.GetCtrl<ListCtrl>(id);
    return list ? list->GetNextItem(-1, LVNI_SELECTED) : -1;
}

}  // namespace zn
