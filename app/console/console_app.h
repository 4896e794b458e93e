// The main function of a console that only has to open its window:
//
//     return zn::run_console<zn::SetupFrame>(zn::kAppSetup, kUsage, argc, argv);
#pragma once

#include <cstdio>
#include <string_view>

#include "app/common/application/crash_handler.h"
#include "app/common/application/shell_control.h"
#include "app/common/application/win_app_cmn.h"
#include "app/common/programs/programs.h"
#include "app/console/console_frame.h"
#include "platform/desktop/host/screen.h"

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

// The program takes no arguments. If it gets any, it only prints `usage`.
template <class MainFrame>
int run_console(ZnApp application, const char* usage, int argc, char** argv) {
    if (argc > 1) {
        const bool asked = std::string_view(argv[1]) == "--help";
        fputs(usage, asked ? stdout : stderr);
        return asked ? 0 : 2;
    }
    if (!platform::find_screen()) return 1;
    const ZnCrashHandler crash_handler(0);
    return ConsoleApp<MainFrame>(application).Main(argc, argv);
}

}  // namespace zn
