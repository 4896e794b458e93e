// setup: puts a product on this PC, from the set in its own folder.
#include "gui/engine/application/win_app.h"
#include "gui/engine/dialogs/msg_box.h"
#include "install/common/paths.h"
#include "install/common/skin.h"
#include "install/setup/start_up.h"
#include "install/setup/wizard/install_wizard.h"
#include "install/setup/wizard/terminal.h"
#include "platform/desktop/host/host.h"
#include "platform/programs/program.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

// The installer with a window. It does not derive from WinAppCmn, which ends its program when an
// installation begins.
class InstallApp : public WinApp {
 public:
    explicit InstallApp(StartUp& start) : start_(start) {}
    bool is_installed() const { return installed_; }

    // Runs the whole wizard, and returns false because no message loop is to follow.
    bool InitInstance() override {
        if (!LoadInstallSkin(start_.set_folder)) return false;
        if (!start_.failure().empty()) {
            MsgBox(platform::to_utf16(start_.failure()).c_str());
            return false;
        }
        InstallWizard wizard(start_);
        m_pMainWnd = &wizard;
        wizard.DoModal();
        m_pMainWnd = nullptr;
        installed_ = wizard.is_installed();
        return false;
    }

 private:
    StartUp& start_;
    bool installed_ = false;
};

bool install(uint32_t flags, int argc, char** argv) {
    StartUp start(OwnFolder(), flags);
    if (!(flags & kSilent) && platform::desktop::is_watched()) {
        InstallApp app(start);
        app.Main(argc, argv);
        return app.is_installed();
    }
    if (!start.failure().empty()) TellFailure(start.failure(), flags);
    return start.failure().empty() && Terminal(start).Run();
}

int run(int argc, char** argv) {
    std::string command_line;
    for (int i = 1; i < argc; ++i) command_line += std::string(" ") + argv[i];
    const uint32_t flags = GetFlags(command_line);
    // Replaces the result of an earlier installation first, so that nobody reads its "Success" when
    // this one is ended early.
    if (flags & kLogged) WriteResult("Error");
    const bool installed = install(flags, argc, argv);
    if (flags & kLogged && installed) WriteResult("Success");
    return installed ? 0 : 1;
}

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) { return zn::run(argc, argv); }
