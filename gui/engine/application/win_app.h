// The application object of a skinned program.
#pragma once

#include "gui/engine/desktop.h"
#include "platform/desktop/classes/application.h"

namespace zn {

class WinApp : public CWinApp {
 public:
    int ExitInstance() override;  // runs the libraries' clean-ups
    // Whether the program may end now. AppExit asks this first, unless its `ask` is 0.
    virtual int IsAppExit() { return 1; }
};

WinApp* GetApp();  // null while there is none

}  // namespace zn
