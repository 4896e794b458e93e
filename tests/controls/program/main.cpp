// zngallery shows every control; with any argument, disabled.
#include "gui/engine/application/win_app.h"
#include "platform/programs/program.h"
#include "tests/controls/gallery.h"

namespace {

class GalleryApp : public zn::WinApp {
    bool InitInstance() override {
        m_pMainWnd = zn::open_gallery();
        if (!m_pMainWnd) return false;
        for (zn::CWnd* control : zn::gallery().GetWndItems()) {
            if (!arguments.empty()) control->EnableWindow(false);
        }
        return true;
    }
};

}  // namespace

int platform::program_main(int argc, char** argv) { return GalleryApp().Main(argc, argv); }
