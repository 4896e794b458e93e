// What nearly every panel of a console does. A skin may lack any control, and a console its
// recorder: none of this minds.
#pragma once

#include "app/context/recorders/ctx_mgr.h"
#include "app/panels/status/app_sts.h"
#include "app/panels/status/commands.h"
#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/engine.h"
#include "gui/engine/panels/panel.h"

namespace zn {

AppCtx* current_ctx();  // both null without a current recorder
ZnSession* current_session();
bool has_right(int right);  // on the current recorder
bool may_back_up();         // by the right that counts in this console

void enable_ctrl(const SkinEngine& panel, ControlId id, bool on);
void show_ctrl(const SkinEngine& panel, ControlId id, bool on);
void check_button(const SkinEngine& panel, ControlId id, bool on);
bool is_checked(const SkinEngine& panel, ControlId id);

template <class T>
T* find_panel(ControlId id) {
    return dynamic_cast<T*>(GetPanel(id));
}

// As its rule in the skin says; nothing without one.
CSize panel_size(const char16_t* name);

// A box with that text under the title IDS_WARNING, during which AppSts::IsShowMsgBox holds.
int warn(const char16_t* text_id, uint32_t flags = MB_ICONERROR);

// A dialog of a fixed size whose buttons are IDC_OK and IDC_CANCEL.
class OkCancelPanel : public Panel {
 public:
    explicit OkCancelPanel(ControlId id) : Panel(1, id) {}

    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
};

}  // namespace zn
