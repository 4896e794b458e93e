// The shared panels as the watch console never has them: with a recorder on another PC, or with a
// skin that gives them no controls.
#include <gmock/gmock.h>

#include "app/common/application/frame_cmn.h"
#include "app/common/application/win_app_cmn.h"
#include "app/common/shared/db_alloc_panel.h"
#include "app/panels/bars/bak_drop_panel.h"
#include "app/panels/bars/deint_panel.h"
#include "app/panels/bars/div_panel.h"
#include "app/panels/bars/tool_panel.h"
#include "app/panels/drives/eject_usb_panel.h"
#include "app/panels/logins/exit_panel.h"
#include "app/panels/logins/login_panel.h"
#include "app/panels/logins/new_password_panel.h"
#include "app/panels/logins/shutdown_panel.h"
#include "app/panels/ptz/ptz_panel.h"
#include "platform/drawing/module/module.h"
#include "platform/text/utf.h"
#include "tests/watch/watch_console.h"

namespace zntest {
namespace {

using namespace zn;

class EmptyFrame : public FrameCmn {
 public:
    explicit EmptyFrame(const char16_t* profile) : FrameCmn(profile, u"IDFRM_WATCH") {}
    Panel* OnNewPanel(const char16_t*) override { return new EmptyPanel; }
};

// Does its work once its frame is open, and shows the result as the frame's title.
class Host : public WinAppCmn {
 public:
    using Work = std::u16string (*)(Frame&);

    static int Run(const char16_t* profile, Work work) {
        return platform::run_beside_pictures([=] { return Host(profile, work).Main(0, nullptr); });
    }

    bool InitInstance() override {
        auto* const frame = new EmptyFrame(profile_);
        if (!WinAppCmn::InitInstance() || !OpenFrame(frame, kShowNormal)) return false;
        frame->SetTitle(work_(*frame).c_str());
        return true;
    }

 private:
    Host(const char16_t* profile, Work work)
        : WinAppCmn(0, kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppWatch),
          profile_(profile),
          work_(work) {}

    const char16_t* const profile_;
    const Work work_;
};

std::u16string log_in_then_shut_down(Frame&) {
    ZnSession session;
    ZNGUID passport{};
    session.SetType(kSessionRecorder);
    if (!session.Connect(platform::to_utf16(part_arguments()[0]).c_str(), 60'000) ||
        !session.LoginSync(kOwner.c_str(), kPassword.c_str(), 1, passport))
        return u"not connected";
    LoginPanel login;
    ShutdownPanel shutdown;
    login.SetSession(&session);
    shutdown.SetSession(&session);
    if (login.DoModal() != IDOK || shutdown.DoModal() != IDOK) return u"cancelled";
    Bitmask256 rights;
    session.GetPms(rights);
    return format(u"%s, who may stop: %d", login.GetUserId(), rights.GetBit(PMS_SVR_STOP));
}

const Part kRemoteHost("remote host", [](Channel&) {
    return Host::Run(u"res\\znresprofile_std_wch.xml", log_in_then_shut_down);
});

TEST(Panels, AnotherRecorderChecksThePasswordItself) {
    ServedRecorder recorder;
    recorder.AddUser(u"clerk", {PMS_WATCH_LOGIN});
    recorder.AddUser(u"off", {}, 0, [](ZNUSER& user) { user.enabled = 0; });
    recorder.AddUser(u"new", {}, 0,
                     [](ZNUSER& user) { user.first_login = user.change_password = 1; });
    ASSERT_TRUE(recorder.Start()) << recorder.output();
    Driver host("/proc/self/exe",
                {"--part=remote host", "127.0.0.2:" + std::to_string(recorder.port())});

    const std::string refused[][3] = {{"clerk", "wrong", "Wrong user or password"},
                                      {"off", "let me in", "switched off"},
                                      {"new", "let me in", "changed at the recorder"},
                                      {"nobody", "let me in", "Wrong user or password"}};
    for (const auto& [user, password, reason] : refused) {
        enter_login(host, user, password);
        host.wait_text("IDP_LOGIN/IDC_LOGIN_MSG", reason);
    }
    EXPECT_THAT(host.describe("IDC_LOGIN_ID"), testing::Not(testing::HasSubstr("clerk")));
    enter_login(host, "clerk", "let me in");

    host.wait_for("IDP_SHUTDOWN");
    enter_login(host, "clerk", "let me in");
    host.wait_text("IDP_SHUTDOWN/IDC_LOGIN_MSG", "may not");
    enter_login(host, "owner", "let me in");
    host.wait_text("main", "clerk, who may stop: 0");
}

template <class Child>
void work_child(Frame& frame, const char16_t* name, void (*more)(Child&) = nullptr) {
    auto* const panel = new Child;
    if (!panel->Create(&frame, name) || !frame.AddWnd(panel)) abort();
    panel->onIdleUpdUI();
    if (more) more(*panel);
    frame.RemWnd(name, 1);
}

std::u16string work_bare_panels(Frame& frame) {
    work_child<ToolPanel>(frame, u"IDP_TOOL");
    work_child<DeintPanel>(frame, u"IDP_DEINT");
    work_child<BakDropPanel>(frame, u"IDP_IBAK_DROP");
    work_child<DivPanel>(frame, u"IDP_DIV", [](DivPanel& panel) {
        panel.SetDivDropMode(1);
        panel.SetCurDiv(4);
    });
    work_child<PtzPanel>(frame, u"IDP_PTZ", [](PtzPanel& panel) {
        panel.SetPtzNum(2);
        panel.SpotOutFromKpd(1);
        panel.RunTourFromKpd(1);
        panel.OnPtzModeRestore();
    });
    return format(u"login %d, shutdown %d, password %d, eject %d, exit %d, drives %d",
                  LoginPanel().DoModal(), ShutdownPanel().DoModal(),
                  NewPasswordPanel(u"").DoModal(), EjectUsbPanel().DoModal(), ExitPanel().DoModal(),
                  DbAllocPanel().DoModal());
}

const Part kBareHost("bare host",
                     [](Channel&) { return Host::Run(u"res\\znres_bare.xml", work_bare_panels); });

TEST(Panels, TheyWorkWithoutControlsOrARecorderAndLetNobodyIn) {
    Driver host("/proc/self/exe", {"--part=bare host"});
    host.wait_until("all dialogs", [&] {
        for (const char* dialog : {"IDP_LOGIN", "IDP_SHUTDOWN", "IDP_NEW_PWD", "IDP_EJECT_USB",
                                   "IDP_EXIT", "IDP_SVR_DBALLOC"}) {
            if (host.visible(dialog)) host.post(dialog, WM_COMMAND, IDOK);
            if (host.visible(dialog)) host.post(dialog, WM_COMMAND, IDCANCEL);
        }
        return host.text("main").starts_with("login");
    });
    EXPECT_EQ(host.text("main"), "login 2, shutdown 2, password 2, eject 2, exit 1, drives 1");
}

}  // namespace
}  // namespace zntest
