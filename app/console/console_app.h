// The program of a console that begins with its window and nothing else:
//
//     return zn::ConsoleApp<zn::SetupFrame>(zn::kAppSetup).Main(argc, argv);
#pragma once

#include "app/common/application/shell_control.h"
#include "app/common/application/win_app_cmn.h"
#include "app/common/programs/programs.h"
#include "app/console/console_frame.h"

namespace zn {

template <class MainFrame>
class ConsoleApp : public WinAppCmn {
 public:
    explicit ConsoleApp(ZnApp application)
        : WinAppCmn(1, kFamilyKro, kOemKro, kProjectStandard, kEditionNone, application) {}

    bool InitInstance() override {
        if (!WinAppCmn::InitInstance()) return false;
        shell_.Start(ZnShl::kConsole);
        if (!OpenFrame(new MainFrame, kShowMaximized)) return false;
        ShowZnApp(GetZnAppId(), m_pMainWnd->m_hWnd, 0);
        if (shell_.IsStarted()) m_pMainWnd->ShowWindow(SW_HIDE);
        shell_.RspShl();
        PostInitInstance();
        return true;
    }

    int ExitInstance() override {
        shell_.Stop();
        return WinAppCmn::ExitInstance();
    }

 private:
    ZnShl shell_;
};

}  // namespace zn
