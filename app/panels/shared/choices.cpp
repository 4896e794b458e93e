#include "app/panels/shared/choices.h"

#include "gui/controls/fields/combo_box.h"

namespace zn {

void fill_choices(const SkinEngine& panel, ControlId id, std::span<const Choice> choices) {
    auto* const box = panel.GetCtrl<ComboBox>(id);
    if (!box) return;
    box->DeleteAllItems();
    for (const Choice& choice : choices)
        box->AddItem(WndText(LoadStringW(choice.text_id)).str(), choice.value);
    box->SetCurSel(0);
}

void choose_if_listed(const SkinEngine& panel, ControlId id, Param value) {
    auto* const box = panel.GetCtrl<ComboBox>(id);
    if (!box) return;
    int index = box->GetItemCount() - 1;
    while (index >= 0 && box->GetItemData(index) != value) --index;
    box->SetCurSel(index);
}

void choose(const SkinEngine& panel, ControlId id, Param value) {
    choose_if_listed(panel, id, value);
    auto* const box = panel.GetCtrl<ComboBox>(id);
    if (box && box->GetCurSel() < 0 && box->GetItemCount()) box->SetCurSel(0);
}

int32_t chosen(const SkinEngine& panel, ControlId id, int32_t otherwise) {
    const auto* const box = panel.GetCtrl<ComboBox>(id);
    if (!box || box->GetCurSel() < 0) return otherwise;
    return static_cast<int32_t>(box->GetItemData(box->GetCurSel()));
}

}  // namespace zn
