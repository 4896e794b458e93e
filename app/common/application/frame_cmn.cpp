#include "app/common/application/frame_cmn.h"

#include <utility>

#include <unistd.h>

#include "app/common/programs/messages.h"
#include "app/common/programs/programs.h"
#include "media/base/models.h"
#include "platform/desktop/input/activation.h"

namespace zn {
namespace {

bool is_activation(uint32_t message, Param wParam) {
    return (message == WM_ACTIVATEAPP || message == WM_NCACTIVATE || message == WM_ACTIVATE) &&
           low_word(wParam) != WA_INACTIVE;
}

}  // namespace

FrameCmn::FrameCmn(const char16_t* profile, const char16_t* frame) : Frame(profile, frame) {
    SetClassName(frame_class_name(GetZnAppId()).c_str());
}

int FrameCmn::Create() {
    const auto alive = life();
    const int created = Frame::Create();
    if (*alive) created_ = created;
    return created;
}

const MessageMap* FrameCmn::GetMessageMap() const {
    static const MessageMap map{Frame::GetMessageMap(),
                                {
                                    on_message(g_uExitAppMsg, &FrameCmn::OnMsgExitApp),
                                    on_message(g_uRaiseFrameMsg, &FrameCmn::OnMsgRaise),
                                    on_message(g_uFrameActiveMsg, &FrameCmn::OnMsgFrameActive),
                                    on_message(g_uQueryExitWinWndMsg, &FrameCmn::OnMsgAskAboutEnd),
                                    on_message(g_uPowerOffMsg, &FrameCmn::OnMsgMayEnd),
                                }};
    return &map;
}

int FrameCmn::OnPreWndMsg(uint32_t message, Param wParam, Param lParam, Param* result) {
    if (message == WM_CLOSE && !IsSetAppExit()) return AppExit(1), *result = 0, 1;
    if (is_activation(message, wParam)) claim_activation();
    return Frame::OnPreWndMsg(message, wParam, lParam, result);
}

void FrameCmn::claim_activation() {
    if (!std::exchange(active_, true)) send_message(HWND_BROADCAST, g_uFrameActiveMsg, gettid(), 0);
}

Param FrameCmn::OnMsgFrameActive(Param thread, Param) {
    on_frame_active(thread);
    if (thread == gettid() || !std::exchange(active_, false)) return 0;
    ActivateAppEvent event{false, static_cast<uint32_t>(thread)};
    OnActivateApp(&event);
    return 0;
}

Param FrameCmn::OnMsgRaise(Param, Param) {
    claim_activation();
    if (!created_) return 1;  // it is still being created: its creator shows it, at its proper size
    if (GetShowWndState() == kShowMinimized) ShowWnd(kShowNormal);
    if (GetShowWndState() == kShowHidden) ShowWnd(kShowShown);
    if (!IsShowWnd()) ShowWindow(SW_SHOW);
    set_foreground_window(m_hWnd);
    return 1;
}

Param FrameCmn::OnMsgExitApp(Param id, Param) {
    if (IsZnAppId(id)) AppExit(0);
    return 0;
}

// The desktop asks each program separately whether the session may end, and doesn't wait until a
// user has typed his password. So this refuses, and one console asks its user on behalf of all
// programs. Once he has agreed, he must end the session in the desktop's menu a second time, and
// then no program refuses.
int FrameCmn::OnQueryExitWin(ExitWinEvent*) {
    constexpr ZnApp kConsoles[] = {kAppWatch, kAppPlayback, kAppSetup, kAppWebWatch};
    if (std::chrono::steady_clock::now() < may_end_until_) return 1;
    for (const bool also_behind : {false, true}) {
        for (const ZnApp console : kConsoles) {
            const HWND frame = GetZnAppFrameWnd(GetZnAppId(console));
            if (frame && send_message(frame, g_uQueryExitWinWndMsg, also_behind, 0)) return 0;
        }
    }
    return 1;
}

Param FrameCmn::OnMsgAskAboutEnd(Param also_behind, Param) { return ask_about_end(also_behind); }

// The user's consent expires, because he may change his mind and leave others at the PC.
Param FrameCmn::OnMsgMayEnd(Param agreed, Param) {
    constexpr std::chrono::minutes kHolds(5);
    may_end_until_ = {};
    if (agreed) may_end_until_ = std::chrono::steady_clock::now() + kHolds;
    return 0;
}

void SetFrameSubTitle(uint16_t model) {
    // With this bit, a model's code leads to the name that the model has in the Premium project.
    constexpr uint16_t kPremium = 0x100;
    const char16_t* const name =
        GetSvrModel(IsZnPrj(kProjectPremium) && model < kPremium ? model | kPremium : model);
    if (GetFrame()) GetFrame()->SetSubTitle(name ? name : u"");
}

}  // namespace zn
