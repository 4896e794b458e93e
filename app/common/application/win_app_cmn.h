// The application object of every program with windows. It gives the program its identity, and
// keeps it from running twice.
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
// From InitInstance on, SIGTERM and SIGINT end the program without a question. So does the message
// that a new version is about to be installed; the program then starts again as that version.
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

    // False when the program already runs and this instance must end. The other instance has been
    // raised, if it can be.
    bool InitInstance() override;
    // Makes the hidden window by which other programs know that this one has finished starting.
    virtual void PostInitInstance();
    int ExitInstance() override;

 protected:
    // Creates the window of a new frame, makes it the main window, and shows it centred in
    // `show_state`. If the window cannot be created, deletes the frame and returns false.
    bool OpenFrame(Frame* frame, int show_state);

 private:
    class SignalWnd;

    const bool single_instance_;
    std::unique_ptr<SignalWnd> signal_window_;
    std::unique_ptr<AppWnd> window_;
};

}  // namespace zn
