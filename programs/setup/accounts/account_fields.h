// The texts of an account in its edits and boxes, on the page and in the popups.
#pragma once

#include "gui/engine/engine.h"
#include "programs/setup/accounts/account_edits.h"
#include "programs/setup/page/fields.h"

namespace zn {

using AccountText = char16_t[256];

void show_account_text(const SkinEngine& panel, ControlId edit, const AccountText& text);
std::u16string typed_text(const SkinEngine& panel, ControlId edit);
// The typed name. A new one loses the blanks around it, which nobody would see at the login.
std::u16string typed_name(const SkinEngine& panel, ControlId edit, const std::u16string& now);
// When the edit shows the same text, leaves every byte of `text` as it is, because accounts are
// compared byte by byte.
void read_account_text(const SkinEngine& panel, ControlId edit, AccountText& text);

// Fills the box with an empty entry and the groups, and chooses one.
void fill_groups(const SkinEngine& panel, ControlId box, const AccountEdits& edits,
                 const std::u16string& chosen);

}  // namespace zn
