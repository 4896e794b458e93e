// What nearly every panel of a console needs besides panel_basics.h: the current recorder, its
// user's rights, and warnings.
#pragma once

#include "app/common/shared/panel_basics.h"
#include "app/context/recorders/ctx_mgr.h"
#include "app/panels/status/app_sts.h"
#include "app/panels/status/commands.h"

namespace zn {

AppCtx* current_ctx();  // both null without a current recorder
ZnSession* current_session();
bool has_right(int right);  // on the current recorder
bool may_back_up();         // by the right that counts in this console

// FilePanelFlags of a dialog that anybody at the PC can open: only a user who has logged in may
// delete files in it.
uint32_t visitor_flags();

// The panel's size according to its rule in the skin; empty when it has none.
CSize panel_size(const char16_t* name);

// Shows a message box with that text, under the title IDS_WARNING unless `flags` has
// MB_ICONINFORMATION. Meanwhile AppSts::IsShowMsgBox holds.
int warn(const char16_t* text_id, uint32_t flags = MB_ICONERROR);

}  // namespace zn
