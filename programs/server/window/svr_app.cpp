#include "programs/server/window/svr_app.h"

#include "programs/server/window/svr_frame.h"
#include "programs/server/window/window_operator.h"

namespace zn {

SvrApp::SvrApp() : WinAppCmn(0, kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppServer) {}

SvrApp::~SvrApp() = default;

bool SvrApp::InitInstance() {
    if (!WinAppCmn::InitInstance()) return false;
    shell_.Start(ZnShl::kRecorder);
    shell_.SetShlTopMost(1);
    operator_ = std::make_unique<WindowOperator>(shell_, failure_);
    if (!OpenFrame(new SvrFrame(*operator_), kShowHidden)) {
        failure_ = u"Its window cannot be opened. Start it with --no-window.";
        return false;
    }
    operator_->Begin();
    PostInitInstance();
    return true;
}

int SvrApp::ExitInstance() {
    operator_.reset();
    shell_.Stop();
    return WinAppCmn::ExitInstance();
}

}  // namespace zn
