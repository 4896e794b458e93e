// What nearly every panel does, in the recorder as in the consoles. A skin may lack any control:
// these functions then do nothing.
#pragma once

#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/engine.h"
#include "gui/engine/panels/panel.h"
#include "platform/text/format.h"

namespace zn {

void enable_ctrl(const SkinEngine& panel, ControlId id, bool on);
void show_ctrl(const SkinEngine& panel, ControlId id, bool on);
void check_button(const SkinEngine& panel, ControlId id, bool on);
bool is_checked(const SkinEngine& panel, ControlId id);

template <class T>
T* find_panel(ControlId id) {
    return dynamic_cast<T*>(GetPanel(id));
}

// A dialog of a fixed size whose buttons are IDC_OK and IDC_CANCEL.
class OkCancelPanel : public Panel {
 public:
    explicit OkCancelPanel(ControlId id) : Panel(1, id) {}

    void OnInit(InitEvent* event) override;
    int OnCommand(CmdEvent* event) override;
};

}  // namespace zn
