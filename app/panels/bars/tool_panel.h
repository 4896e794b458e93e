// The top bar of the watch, web watch and playback consoles, IDP_TOOL. Each console's skin has the
// buttons that it needs; tool_panel.cpp lists what they send.
#pragma once

#include <optional>
#include <string>

#include "gui/engine/panels/panel.h"

namespace zn {

class ToolPanel : public Panel {
 public:
    void OnInit(InitEvent* event) override;
    void onIdleUpdUI() override;
    void onChangeLang() override { shown_user_.reset(); }
    int OnCommand(CmdEvent* event) override;

 private:
    void show_user();
    void drop_backup_panel();
    void open_volume();

    std::optional<std::u16string> shown_user_;  // "" for the guest; no value: to be shown anew
    uint64_t installed_ = 0;                    // a bit for each ZnApp
};

}  // namespace zn
