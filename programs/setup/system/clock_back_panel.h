// The question before the clock is set back: what becomes of recordings after the new time.
#pragma once

#include "app/common/shared/panel_basics.h"
#include "services/packets/status_bodies.h"

namespace zn {

class ClockBackPanel : public OkCancelPanel {
 public:
    // `mode` is chosen at first.
    explicit ClockBackPanel(uint16_t mode) : OkCancelPanel(u"IDP_DB_CONFIRM"), mode_(mode) {}
    void OnInit(InitEvent* event) override {
        OkCancelPanel::OnInit(event);
        check_button(
            *this, mode_ == kClockOverwrite ? u"IDC_DB_CONFIRM_OVERWRITE" : u"IDC_DB_CONFIRM_SKIP",
            true);
    }
    // When overwriting is chosen, the focus is on Cancel, so that somebody who only presses Enter
    // deletes nothing.
    bool OnInitDialog() override {
        OkCancelPanel::OnInitDialog();
        CWnd* const cancel = mode_ == kClockOverwrite ? GetWndItem(u"IDC_CANCEL") : nullptr;
        if (cancel) cancel->SetFocus();
        return !cancel;
    }
    int OnCommand(CmdEvent* event) override {
        const bool overwrites = is_checked(*this, u"IDC_DB_CONFIRM_OVERWRITE");
        mode_ = overwrites ? kClockOverwrite : kClockSkip;
        return OkCancelPanel::OnCommand(event);
    }
    uint16_t mode() const { return mode_; }

 private:
    uint16_t mode_;
};

}  // namespace zn
