#include "gui/engine/application/win_app.h"

#include "common/program/exit_cleaner.h"

namespace zn {

int WinApp::ExitInstance() {
    initexit_cleanup_all();
    return CWinApp::ExitInstance();
}

WinApp* GetApp() { return dynamic_cast<WinApp*>(application()); }

}  // namespace zn
