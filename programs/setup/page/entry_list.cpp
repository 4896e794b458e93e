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

std::optional<int> newly_selected(const NMHDR* change, int selected) {
    const auto& item = *reinterpret_cast<const NMLISTVIEW*>(change);
    if (!(item.uChanged & LVIF_STATE)) return std::nullopt;
    const bool chosen = item.uNewState & LVIS_SELECTED;
    if (chosen == (item.iItem == selected)) return std::nullopt;
    return chosen ? item.iItem : -1;
}

void enable_buttons(const SkinEngine& panel, const EntryControls& controls, bool on, bool may_add,
                    int selected) {
    enable_ctrl(panel, controls.add, on && may_add);
    enable_ctrl(panel, controls.change, on && selected >= 0);
    enable_ctrl(panel, controls.remove, on && selected >= 0);
}

}  // namespace zn
