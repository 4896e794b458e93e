// znconsole APPLICATION is a console that a test orders about. What happens to it goes into the
// file "events" in the root, which all consoles of the PC share: "watch: logged in as owner".
#include <unistd.h>

#include <fstream>
#include <utility>

#include "app/common/application/crash_handler.h"
#include "app/common/application/frame_cmn.h"
#include "app/common/application/win_app_cmn.h"
#include "app/common/keyboard/keyboard.h"
#include "app/common/programs/messages.h"
#include "app/common/programs/programs.h"
#include "app/context/consoles/connections.h"
#include "app/context/consoles/logins.h"
#include "app/context/consoles/responses.h"
#include "app/context/recorders/ctx_mgr.h"
#include "client/media/display/display.h"
#include "client/media/processes/watch_process.h"
#include "gui/engine/panels/panel.h"
#include "platform/files/root.h"
#include "platform/programs/program.h"
#include "platform/text/utf.h"
#include "tests/framework/console/orders.h"

namespace zn {

// Two ways to crash. The crash report must name these functions, so the compiler must not inline
// them.
[[gnu::noinline, gnu::no_sanitize("undefined")]] void write_to_null() {
    volatile int* volatile nowhere = nullptr;
    *nowhere = 1;
}

[[gnu::noinline]] int overflow_stack(int depth) {
    const volatile int kept = depth;
    return kept < 0 ? 0 : overflow_stack(depth + 1) + kept;
}

namespace {

using namespace zntest;

constexpr uint32_t kMsgResponse = 11025, kMsgSessionEnded = 11026, kFirstEventMsg = 11100;
constexpr const char16_t* kNames[] = {u"", u"watch", u"playback", u"query", u"setup"};

void tell(const std::u16string& event) {
    std::ofstream(platform::root_folder() + "/events", std::ios::app)
        << to_utf8(kNames[GetZnApp()] + (u": " + event + u"\n"));
}

std::atomic<bool> picture_seen = false;

void on_media(MdProc*, uint32_t id, Param, Param) {
    if (id == kMdPicture && !picture_seen.exchange(true)) tell(u"picture");
}

class ConsoleFrame : public FrameCmn {
 public:
    ConsoleFrame() : FrameCmn(u"res\\znres_console.xml", u"IDF_CONSOLE") {}

    Panel* OnNewPanel(const char16_t*) override { return new Panel; }

    void OnInit(InitEvent* event) override {
        FrameCmn::OnInit(event);
        CreateCtxMgr(new CtxMgr(m_hWnd));
        for (uint32_t kind : {kCtxLoggedIn, kCtxMediaConnected, kCtxLoginFailed, kCtxRemoved}) {
            GetCtxMgr()->SetEvt(kind, kFirstEventMsg + kind);
        }
    }

    void OnRelease(ReleaseEvent* event) override {
        DestroyCtxMgr();
        tell(u"released");
        FrameCmn::OnRelease(event);
    }

    void OnActivateApp(ActivateAppEvent* event) override {
        if (std::exchange(active_, event->active) == event->active) return;
        // Becomes inactive slowly, so that a test notices when the next console doesn't wait.
        if (!event->active) usleep(100'000);
        tell(event->active ? u"active" : u"inactive");
    }

    int IsAppExit() override { return tell(u"asked"), may_exit_; }

    const MessageMap* GetMessageMap() const override {
        using F = ConsoleFrame;
        static const MessageMap map{
            FrameCmn::GetMessageMap(),
            {
                on_message(kMsgOrder, &F::OnOrder),
                on_message(g_uShowConsoleMsg, &F::OnShown),
                on_message(g_uLoginMsg, &F::OnOtherLogin),
                on_message(kMsgResponse, &F::OnResponse),
                on_message(kMsgSessionEnded, &F::OnSessionEnded),
                on_message(kFirstEventMsg + kCtxLoggedIn, &F::OnLoggedIn),
                on_message(kFirstEventMsg + kCtxMediaConnected, &F::OnMedia),
                on_message(kFirstEventMsg + kCtxLoginFailed, &F::OnRefused),
                on_message(kFirstEventMsg + kCtxRemoved, &F::OnRemoved),
            }};
        return &map;
    }

 private:
    static AppCtx& local() { return *GetCtxMgr()->GetLocalCtx(); }
    static std::u16string user() { return is_logged_in(local()) ? local().GetId() : u"guest"; }

    void OnShown() { tell(u"shown"); }
    void OnRemoved() { tell(u"removed"); }

    void OnLoggedIn() {
        tell(u"logged in as " + user());
        post_responses_to(*local().GetSession(), m_hWnd, kMsgResponse, kMsgSessionEnded);
        local().GetSession()->GetSvrInfo();
    }

    Param OnRefused(Param, Param failure) {
        return MsgBox(login_failure_text(record_of<LoginFailure>(failure)).c_str());
    }

    Param OnOtherLogin(Param sender, Param item) { return follow_login(sender, item) != nullptr; }

    Param OnSessionEnded(Param address, Param port) {
        return GetCtxMgr()->RemCtx(ipkey(address, port));
    }

    Param OnResponse(Param record, Param) {
        const Response response(record);
        if (response.code() == response_to(kPkGetSvrInfo)) {
            GetCtxMgr()->SetSvrInfoRsp(response.key(), *response.body<PKB_SVR_INFO_RSP>());
            if (IsZnApp(kAppWatch)) GetCtxMgr()->ConnectMds(response.key(), kProcWatch);
        }
        if (response.code() == response_to(kPkGetUserPms)) {
            local().SetUserPms(response.body<PKB_USER_PMS_RSP>().value().rights);
            tell(user() + (local().IsUserPms(PMS_SVR_STOP) ? u" may stop" : u" may not stop"));
        }
        return 0;
    }

    void OnMedia() {
        picture_seen = false;
        GetCtxMgr()->SetAllMdDisp(&display_);
        local().GetWchMdProc()->SetCbFunc(on_media);
        local().GetWchMdProc()->SetDispImgNtf(1);
        GetCtxMgr()->StartMds(&local(), kProcWatch, kEveryCamera, 0, 0, 1);
    }

    Param OnOrder(Param order, Param other) {
        ZnApp last = kAppNone;
        // clang-format off
        switch (order) {
            case kConnect: connect_local_recorder(); return tell(u"connecting"), 0;
            case kLogIn: return switch_and_share_login(local(), {u"owner", u"let me in"}), 0;
            case kLogOut: return switch_and_share_login(local(), guest_login()), 0;
            case kShowOrStart: return show_or_start(GetZnAppId(ZnApp(other)));
            case kGoBack: return GetLastActivateZnApp(last) && ShowZnApp(GetZnAppId(last), nullptr, 1);
            case kHide: return ShowWnd(kShowHidden), 0;
            case kAllowExit: return may_exit_ = true;
            case kHang: return tell(u"hangs"), sleep(600);
            case kShutDown:
                return tell(ExitZnSystem(kExitShutDown, 1, GetZnAppId()) ? u"down" : u"stays on"), 0;
            case kKeyboard: return ShowVKeyboard();
            case kWriteToNull: return write_to_null(), 0;
            case kOverflowStack: return overflow_stack(0);
        }
        // clang-format on
        return 0;
    }

    MdDisp display_;
    bool active_ = false, may_exit_ = false;
};

class ConsoleApp : public WinAppCmn {
 public:
    explicit ConsoleApp(ZnApp application)
        : WinAppCmn(1, kFamilyKro, kOemKro, kProjectStandard, kEditionNone, application) {}

    bool InitInstance() override {
        if (!WinAppCmn::InitInstance() || !OpenFrame(new ConsoleFrame, kShowNormal)) return false;
        PostInitInstance();
        tell(u"started");
        return true;
    }
};

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) {
    const zn::ZnCrashHandler crash_handler(1);
    return zn::ConsoleApp(zn::ZnApp(argc > 1 ? atoi(argv[1]) : 1)).Main(argc, argv);
}
