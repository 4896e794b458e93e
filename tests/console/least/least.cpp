// znleast is the least that a console can be: it finds this PC's recorder, and names its cameras.
#include "app/common/application/crash_handler.h"
#include "app/console/console_app.h"
#include "app/console/rows.h"
#include "app/context/consoles/logins.h"
#include "app/panels/shared/panel_help.h"
#include "config/records/cameras.h"
#include "platform/programs/program.h"

namespace zn {
namespace {

class CamerasPanel : public Panel {
 public:
    void show(const std::u16string& names) {
        GetWndItem(u"IDC_NAMES")->SetWindowText(names.c_str());
    }
};

class LeastFrame : public ConsoleFrame {
 public:
    LeastFrame();

    void OnInit(InitEvent* event) override {
        ConsoleFrame::OnInit(event);
        if (!open() || !connect_local_recorder()) AppExit(0);
    }

    const MessageMap* GetMessageMap() const override;
};

void show(const std::u16string& names) {
    if (auto* const panel = find_panel<CamerasPanel>(u"IDP_CAMERAS")) panel->show(names);
}

void ask(LeastFrame& frame, const ipkey& key) {
    const AppCtx& recorder = *GetCtxMgr()->GetCtx(key);
    frame.hear(recorder);
    recorder.GetSession()->LoadSetup(kSetupCamera);
}

void take_cameras(LeastFrame&, AppCtx&, const cfgSET_CAMERA& cameras) {
    std::u16string names;
    for (const cfgSET_CAM_INFO& camera : cameras.items) {
        if (camera.bEnable) (names += camera.szName) += u'\n';
    }
    show(names);
}

constexpr PanelRow kPanels[] = {{u"IDP_CAMERAS", make_panel<CamerasPanel>}};
constexpr SettingsRow kSettings[] = {record_to<take_cameras>};

LeastFrame::LeastFrame() : ConsoleFrame(u"res\\znres_least.xml", u"IDFRM_LEAST") {
    use(kPanels);
    use(kSettings);
}

const MessageMap* LeastFrame::GetMessageMap() const {
    static const MessageMap map{ConsoleFrame::GetMessageMap(),
                                {
                                    message(kMsgLoggedIn, ask),
                                    message(kMsgRecorderRemoved, [](LeastFrame&) { show(u""); }),
                                }};
    return &map;
}

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) {
    const zn::ZnCrashHandler crash_handler(1);
    return zn::ConsoleApp<zn::LeastFrame>(zn::kAppWatch).Main(argc, argv);
}
