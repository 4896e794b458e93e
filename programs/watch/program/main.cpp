// zncswch, the watch console.
#include <cstdio>
#include <string_view>

#include "app/common/application/crash_handler.h"
#include "app/common/application/shell_control.h"
#include "app/common/application/win_app_cmn.h"
#include "app/console/live/ddns_client.h"
#include "common/accounts/account.h"
#include "config/setup_manager.h"
#include "net/ddns/program.h"
#include "platform/desktop/host/screen.h"
#include "platform/files/root.h"
#include "platform/programs/program.h"
#include "programs/watch/frame/frame.h"
#include "services/identity/server_info.h"

namespace zn {
namespace {

constexpr char kUsage[] = R"(Usage: zncswch [--admin]
Shows the cameras of the recorder in $ZORVANE_ROOT.
  --admin   logs "admin" in on this PC, as long as that user has no password
)";

void log_in_new_owner() {
    Account accounts;
    if (accounts.LoadUser(SetupManager::GetRepositoryName()) == 1 &&
        accounts.UserCheckPwd(u"admin", u"") == Account::kAccepted)
        SetServerLoginUser(u"admin", u"");
}

class WchApp : public WinAppCmn {
 public:
    explicit WchApp(bool as_admin)
        : WinAppCmn(1, kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppWatch),
          as_admin_(as_admin) {}

    bool InitInstance() override {
        if (!WinAppCmn::InitInstance()) return false;
        SetupManager::SetRepositoryName((std::u16string(kProgramFolder) + u"\\setup").c_str());
        if (as_admin_) log_in_new_owner();
        shell_.emplace().Start(ZnShl::kConsole);
        if (!OpenFrame(new WchFrame(*shell_), kShowMaximized)) return false;
        shell_->RspShl();
        start_ddns_client();
        PostInitInstance();
        return true;
    }

    int ExitInstance() override {
        // If another watch console already runs, InitInstance has made no `shell_`. The DDNS
        // program belongs to that console, and stays.
        if (shell_) {
            shell_->Stop();
            ddns_end_started();  // not one that the recorder has started
        }
        return WinAppCmn::ExitInstance();
    }

 private:
    const bool as_admin_;
    std::optional<ZnShl> shell_;
};

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) {
    const std::string_view argument = argc > 1 ? argv[1] : "";
    if (argc > 2 || (argc == 2 && argument != "--admin")) {
        fputs(zn::kUsage, argument == "--help" ? stdout : stderr);
        return argument == "--help" ? 0 : 2;
    }
    if (!platform::find_screen()) return 1;
    const zn::ZnCrashHandler crashes(0);
    return zn::WchApp(argc == 2).Main(argc, argv);
}
