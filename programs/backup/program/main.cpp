// zncsbak, the backup console: copies recordings to drives and discs.
#include <cstdio>
#include <string_view>

#include "app/common/application/crash_handler.h"
#include "app/common/application/shell_control.h"
#include "app/common/application/win_app_cmn.h"
#include "app/common/programs/programs.h"
#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/desktop/host/screen.h"
#include "platform/programs/program.h"
#include "programs/backup/frame/frame.h"

namespace zn {
namespace {

constexpr char kUsage[] = R"(Usage: zncsbak [--hidden]
Copies recordings to drives and discs: what other consoles of the PC in $ZORVANE_ROOT have ordered,
and what its recorder's schedule says.
  --hidden   begins without showing itself, as the recorder starts it
)";

class BakApp : public WinAppCmn {
 public:
    explicit BakApp(bool hidden)
        : WinAppCmn(1, kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppBackup),
          hidden_(hidden) {}

    bool InitInstance() override {
        if (!WinAppCmn::InitInstance()) return tell_of_unseen(), false;
        shell_.Start(ZnShl::kConsole);
        if (!OpenFrame(new BakFrame, hidden_ ? kShowHidden : kShowNormal)) return false;
        shell_.RspShl();
        PostInitInstance();
        return true;
    }

    int ExitInstance() override {
        shell_.Stop();
        return WinAppCmn::ExitInstance();
    }

 private:
    // Called when this console can't start because another one is running. If the other can't show
    // its window, tells the user why: the recorder's service has started it without a screen, and
    // it is just finishing a backup.
    void tell_of_unseen() const {
        const uint32_t id = GetZnAppId();
        if (hidden_ || !GetZnAppFrameWnd(id) || ShowZnApp(id, nullptr, 0)) return;
        // Loads the skin with which the box is drawn.
        const Frame skin(u"res\\znresprofile_std_bak.xml", u"IDFRM_BACKUP");
        MsgBox(LoadStringW(u"IDS_BAK_UNSEEN"), LoadStringW(u"IDS_BAK_CONSOLE"), MB_ICONINFORMATION);
    }

    const bool hidden_;
    ZnShl shell_;
};

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) {
    const std::string_view argument = argc > 1 ? argv[1] : "";
    if (argc > 2 || (argc == 2 && argument != "--hidden")) {
        fputs(zn::kUsage, argument == "--help" ? stdout : stderr);
        return argument == "--help" ? 0 : 2;
    }
    const bool hidden = argc == 2;
    if (!hidden && !platform::find_screen()) return 1;
    const zn::ZnCrashHandler crash_handler(0);
    return zn::BakApp(hidden).Main(argc, argv);
}
