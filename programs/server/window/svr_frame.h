// The recorder's main window. Closing it ends the recording, so the user is asked first.
#pragma once

#include "app/common/application/frame_cmn.h"
#include "app/common/shared/desktop_lock.h"

namespace zn {

class WindowOperator;

class SvrFrame : public FrameCmn {
 public:
    explicit SvrFrame(WindowOperator& recorder);

    void OnPreInit(PreInitEvent* event) override;
    Panel* OnNewPanel(const char16_t* name) override;
    CWnd* OnNewCtrl(const char16_t* name, uint32_t type) override;
    int OnKeyPress(KeyEvent* event) override;
    int OnNcMousePress(NcMouseEvent* event) override;
    int IsAppExit() override;
    const MessageMap* GetMessageMap() const override;

 private:
    Param OnMsgExit(Param id, Param);
    Param OnMsgSetupChanged(Param change, Param);

    WindowOperator& recorder_;
    DesktopLock desktop_lock_;
};

}  // namespace zn
