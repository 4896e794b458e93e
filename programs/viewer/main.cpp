// znkroviewer shows the recording of a package. The package's launcher starts it, from a folder
// that is removed when the viewer ends, with the package's path as its only argument.
#include <cstdio>
#include <string_view>

#include "app/common/application/crash_handler.h"
#include "app/common/application/win_app_cmn.h"
#include "platform/desktop/host/screen.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/programs/program.h"
#include "platform/programs/starting/start.h"
#include "platform/text/utf.h"
#include "programs/viewer/identity.h"
#include "programs/viewer/viewer_frame.h"

namespace zn {
namespace {

constexpr char kUsage[] = R"(Usage: znkroviewer PACKAGE
Shows the recording that a package holds. The package starts it by itself.
)";

class ViewerApp : public WinAppCmn {
 public:
    ViewerApp(const std::u16string& package, uint32_t id)
        : WinAppCmn(0, GetZnBem(id), GetZnOem(id), GetZnPrj(id), GetZnEdt(id), GetZnApp(id)),
          package_(package) {}

    bool InitInstance() override {
        if (!WinAppCmn::InitInstance()) return false;
        auto* const frame = new ViewerFrame;
        if (!OpenFrame(frame, kShowNormal)) return false;
        frame->OpenClip(package_);
        PostInitInstance();
        return true;
    }

    int ExitInstance() override {
        const std::u16string remover = removing_program();
        if (!remover.empty()) {
            platform::start_program(remover, {platform::to_utf16(platform::built_folder())});
        }
        return WinAppCmn::ExitInstance();
    }

 private:
    const std::u16string package_;
};

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) {
    if (argc == 2 && std::string_view(argv[1]) == "--help") return fputs(zn::kUsage, stdout), 0;
    if (!platform::find_screen()) return 1;
    const std::u16string package = argc > 1 ? platform::suite_path(argv[1]) : u"";
    const uint32_t id = zn::read_identity(package);
    const zn::ZnCrashHandler crash_handler(1);
    return zn::ViewerApp(package, id).Main(1, argv);
}
