// zncsset, the setup console: changes the settings of this PC's recorder.
#include "app/common/application/crash_handler.h"
#include "app/common/application/shell_control.h"
#include "app/common/application/win_app_cmn.h"
#include "app/common/programs/programs.h"
#include "platform/programs/program.h"
#include "programs/setup/frame/frame.h"

namespace zn {
namespace {

class SetupApp : public WinAppCmn {
 public:
    SetupApp() : WinAppCmn(1, kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppSetup) {}

    bool InitInstance() override {
        if (!WinAppCmn::InitInstance()) return false;
        shell_.Start(ZnShl::kConsole);
        if (!OpenFrame(new SetupFrame, kShowMaximized)) return false;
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

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) {
    const zn::ZnCrashHandler crash_handler(0);
    return zn::SetupApp().Main(argc, argv);
}
