// The check boxes and camera cells for the rights of an account. A box of a user has three states:
// off, his own right, and a dash for what his group grants.
#pragma once

#include "common/accounts/rights.h"
#include "gui/engine/engine.h"

namespace zn {

constexpr char16_t kRightCameras[] = u"IDC_PMS_CAM_CAMSEL";

// `of_group` is null for a group itself, and for a user without one.
void show_rights(const SkinEngine& panel, const Bitmask256& own, const Bitmask256* of_group);
// Reads the controls into the account's own rights. Rights without a control stay.
void read_rights(const SkinEngine& panel, tagBitmask256& own);
// Called by the panel's OnCommand before it reads. A right that the group grants cannot be switched
// off, so a click on its box skips that state.
void follow_right_click(const SkinEngine& panel, const CmdEvent& event, const Bitmask256* of_group);

// Nobody can take away from "admin" the rights by which he logs in.
void enable_rights(const SkinEngine& panel, bool on, const Bitmask256* of_group, bool is_admin);

}  // namespace zn
