#include "app/common/application/win_app_cmn.h"

#include <chrono>
#include <optional>
#include <thread>

#include "app/common/application/crash_handler.h"
#include "app/common/items/ipc_comm.h"
#include "app/common/keyboard/keyboard.h"
#include "app/common/programs/programs.h"
#include "common/sync/objects.h"
#include "common/xml/nodes.h"
#include "gui/engine/application/wndless.h"
#include "gui/engine/frames/frame.h"
#include "platform/programs/stop_signals.h"
#include "platform/programs/versions/successor.h"
#include "services/identity/messages.h"

namespace zn {
namespace {

constexpr struct {
    ZnOem oem;
    const char16_t* code;
} kCustomers[] = {{kOemTqm, u"tqm"}, {kOemKro, u"kro"}, {kOemPim, u"pim"}, {kOemVyr, u"vyr"}};

constexpr ZnEdt kEditionFull{2};

// Takes OEM and edition from the customer's descriptor. What is missing there stays as it is, and
// so does the OEM when its name is unknown. An unknown edition counts as none.
void read_descriptor(ZnOem& oem, ZnEdt& edition) {
    XmlLoader file;
    for (const auto& [customer, code] : kCustomers) {
        if (customer != oem) continue;
        file.Load(platform::format(u"res\\%s\\znres_%s_oem_desc.xml", code, code).c_str());
    }
    if (!file.IsLoad()) return;
    const XmlNode described = file.GetRootNode().GetFirstChildByName(u"oem");
    if (described.IsEmpty()) return;
    const ZnStringW name = described.GetAttr(u"name"), word = described.GetAttr(u"edition");
    for (const auto& [customer, code] : kCustomers) {
        if (name.compare_nocase(code) == 0) oem = customer;
    }
    const bool full = word.compare_nocase(u"free") == 0 || word.compare_nocase(u"full") == 0;
    if (!word.empty()) edition = full ? kEditionFull : kEditionNone;
}

// Registers this instance, unless another one is registered. The mutex decides between two that
// start at once.
bool become_only_instance() {
    constexpr int64_t kPatienceMs = 5000;  // an instance that hangs may hold the mutex for ever
    const char16_t* const mark = GetZnAppId(GetZnAppId());
    if (!mark) return true;
    const Handle turn = mtx_create(platform::format(u"%s start", mark).c_str());
    const bool has_turn = turn && evt_timewait(turn, kPatienceMs);
    const bool only = has_turn && !IsRegSingleInst(mark) && RegSingleInst(mark);
    if (has_turn) mtx_unlock(turn);
    mtx_destroy(turn);
    return only;
}

// Raises the instance that runs. A backup console without a screen can't be raised: it ends as soon
// as no disc is being burnt and no copy is being finished, and this instance takes its place.
bool take_over() {
    constexpr std::chrono::milliseconds kPatience(10'000), kBetweenLooks(50);
    const auto limit = std::chrono::steady_clock::now() + kPatience;
    while (!ShowZnApp(GetZnAppId(), nullptr, 1)) {
        if (std::chrono::steady_clock::now() >= limit) return false;
        std::this_thread::sleep_for(kBetweenLooks);
        if (become_only_instance()) return true;
    }
    return false;
}

}  // namespace

// A hidden window whose title tells other programs that this one has finished starting.
class AppWnd : public Wndless {
 public:
    const MessageMap* GetMessageMap() const override {
        static const MessageMap map{Wndless::GetMessageMap(),
                                    {on_message(kMsgStarted, &AppWnd::OnStarted)}};
        return &map;
    }

    static constexpr uint32_t kMsgStarted = WM_USER + 2000;

 private:
    void OnStarted() { ZnCrashHandler::TellOfReports(); }
};

// A hidden window that receives requests to end. It exists before the frame, so that the program
// can be asked to end at any time.
class WinAppCmn::SignalWnd : public Wndless {
 public:
    SignalWnd() {
        platform::StopSignals::Catch();
        Create(u"ZNGUI_Signals");
        signals_.emplace(m_hWnd, kMsgStop);
    }

    const MessageMap* GetMessageMap() const override {
        static const MessageMap map{Wndless::GetMessageMap(),
                                    {on_message(kMsgStop, &SignalWnd::OnStop),
                                     on_message(g_uMakeWayMsg, &SignalWnd::OnMakeWay)}};
        return &map;
    }

 private:
    static constexpr uint32_t kMsgStop = WM_USER + 2000;

    // Before there is a frame, AppExit would do nothing. The quit message also ends a message box
    // that waits for its answer.
    void OnStop() { GetFrame() && GetFrame()->m_hWnd ? AppExit(0) : post_quit_message(0); }

    // Leaves the upgrade agent alone: the window of UpgradeAgent gets this message, too, and ends
    // the agent unless the agent itself is installing the new version.
    void OnMakeWay() {
        if (IsZnApp(kAppUpgradeAgent)) return;
        platform::plan_successor();
        OnStop();
    }

    std::optional<platform::StopSignals> signals_;
};

WinAppCmn::WinAppCmn(int single_instance, ZnBem family, ZnOem oem, ZnPrj project, ZnEdt edition,
                     ZnApp application)
    : single_instance_(single_instance) {
    read_descriptor(oem, edition);
    SetZnAppId(family, oem, project, edition, application);
}

WinAppCmn::~WinAppCmn() = default;

bool WinAppCmn::InitInstance() {
    if (single_instance_ && !become_only_instance() && !take_over()) return false;
    signal_window_ = std::make_unique<SignalWnd>();
    return WinApp::InitInstance();
}

bool WinAppCmn::OpenFrame(Frame* frame, int show_state) {
    const auto alive = frame->life();
    if (!frame->Create()) {
        if (*alive) delete frame;
        return false;
    }
    m_pMainWnd = frame;
    frame->CenterWindow();
    frame->ShowWnd(show_state);
    return true;
}

void WinAppCmn::PostInitInstance() {
    window_ = std::make_unique<AppWnd>();
    window_->Create(u"ZNGUI_AppWnd", app_window_title(GetZnAppId()).c_str());
    window_->PostMsg(AppWnd::kMsgStarted);
}

int WinAppCmn::ExitInstance() {
    CloseVKeyboard();
    GetIpcComm()->RemAllCommItem();
    window_.reset();
    signal_window_.reset();
    return WinApp::ExitInstance();
}

}  // namespace zn
