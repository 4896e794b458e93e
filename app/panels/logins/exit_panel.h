// IDP_EXIT: what is to end when the user closes the watch console.
#pragma once

#include "app/panels/shared/panel_help.h"

namespace zn {

class ExitPanel : public OkCancelPanel {
 public:
    enum Choice { kEndConsole = 1, kShutDown = 2 };

    ExitPanel() : OkCancelPanel(u"IDP_EXIT") {}

    Choice GetExitType() const { return choice_; }

    void OnInit(InitEvent* event) override {
        OkCancelPanel::OnInit(event);
        check_button(*this, u"IDC_EXIT_CONSOLE", true);
    }
    void OnOK() override {
        choice_ = is_checked(*this, u"IDC_EXIT_PC") ? kShutDown : kEndConsole;
        EndDialog(IDOK);
    }

 private:
    Choice choice_ = kEndConsole;
};

}  // namespace zn
