// The recorder as a program with a window.
#pragma once

#include <memory>
#include <string>

#include "app/common/application/shell_control.h"
#include "app/common/application/win_app_cmn.h"

namespace zn {

class WindowOperator;

class SvrApp : public WinAppCmn {
 public:
    // Doesn't keep the program from running twice: main.cpp does that, also for recorders without a
    // window.
    SvrApp();
    ~SvrApp() override;

    bool InitInstance() override;
    int ExitInstance() override;

    // After Main: why the recorder could not start. Empty when it could, and when the user has
    // cancelled the choice of drives.
    const std::u16string& failure() const { return failure_; }

 private:
    ZnShl shell_;
    // Lives longer than the frame: the user may close the frame while the operator still has a
    // question open.
    std::unique_ptr<WindowOperator> operator_;
    std::u16string failure_;
};

}  // namespace zn
