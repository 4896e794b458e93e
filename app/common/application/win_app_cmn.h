// The application object of every program with windows: who it is, and that it runs only once.
//
//     class WchApp : public WinAppCmn {
//      public:
//         WchApp()
//             : WinAppCmn(1, kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppWatch) {}
//         bool InitInstance() override {
//             if (!WinAppCmn::InitInstance()) return false;
//             if (!OpenFrame(new WchFrame, kShowMaximized)) return false;
//             PostInitInstance();
//             return true;
//         }
//     };
//
// From InitInstance on, SIGTERM and SIGINT are AppExit(0). So is the news that a new version is
// about to be installed: the program comes back as that.
#pragma once

#include <memory>

#include "gui/engine/application/win_app.h"
#include "services/identity/app_id.h"

namespace zn {

class AppWnd;
class Frame;

class WinAppCmn : public WinApp {
 public:
    // Sets the program's application id. The customer's descriptor may replace OEM and edition.
    WinAppCmn(int single_instance, ZnBem family, ZnOem oem, ZnPrj project, ZnEdt edition,
              ZnApp application);
    ~WinAppCmn() override;

    // False when the program runs already: that one has been raised, and this one is to end.
    bool InitInstance() override;
    // Makes the hidden window by which others know that the program has finished starting.
    virtual void PostInitInstance();
    int ExitInstance() override;

 protected:
    // Makes a new frame the main window, centred and shown in that state. When it cannot be
    // created it is deleted, and the answer is false.
    bool OpenFrame(Frame* frame, int show_state);

 private:
    class SignalWnd;

    const bool single_instance_;
    std::unique_ptr<SignalWnd> signal_window_;
    std::unique_ptr<AppWnd> window_;
};

}  // namespace zn
