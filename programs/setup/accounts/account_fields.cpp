#include "programs/setup/accounts/account_fields.h"

#include <algorithm>

#include "common/text/copy_text.h"
#include "gui/controls/fields/combo_box.h"
#include "gui/engine/dialogs/msg_box.h"
#include "platform/text/trim.h"
#include "programs/setup/page/fields.h"

namespace zn {

void show_account_text(const SkinEngine& panel, ControlId edit, const AccountText& text) {
    show_text(panel, edit, text, std::size(text) - 1);
}

std::u16string typed_text(const SkinEngine& panel, ControlId edit) {
    std::u16string typed;
    if (panel.IsExistWnd(edit)) panel.GetChildWndText(edit, typed);
    return typed;
}

std::u16string typed_name(const SkinEngine& panel, ControlId edit, const std::u16string& now) {
    const std::u16string typed = typed_text(panel, edit);
    return typed == now ? now : std::u16string(platform::trimmed(typed, u" "));
}

void read_account_text(const SkinEngine& panel, ControlId edit, AccountText& text) {
    const std::u16string typed = typed_text(panel, edit);
    if (!panel.IsExistWnd(edit) || typed == text) return;
    std::ranges::fill(text, 0);
    put_text(text, typed);
}

void fill_groups(const SkinEngine& panel, ControlId id, const AccountEdits& edits,
                 const std::u16string& chosen) {
    auto* const box = panel.GetCtrl<ComboBox>(id);
    if (!box) return;
    box->DeleteAllItems();
    box->AddItem(u"");
    box->SetCurSel(0);
    for (const auto& [name, edit] : edits.groups.all()) {
        box->AddItem(name);
        if (name == chosen) box->SetCurSel(box->GetItemCount() - 1);
    }
}

}  // namespace zn
