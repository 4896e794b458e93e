#include "upgrade/agent/program/window/agent_app.h"

#include "gui/engine/dialogs/file_panel.h"
#include "gui/engine/frames/frame.h"
#include "platform/desktop/host/status_icon.h"
#include "platform/desktop/menus/menu.h"
#include "services/runtime/desktop.h"
#include "upgrade/agent/port_file.h"
#include "upgrade/agent/program/window/cover_panel.h"
#include "upgrade/agent/program/window/port_panel.h"

namespace zn {
namespace {

constexpr uint32_t kMsgIcon = 0x1400;
constexpr char16_t kProfile[] = u"res\\znresprofile_std_upg.xml";

class AboutPanel : public OkCancelPanel {
 public:
    AboutPanel() : OkCancelPanel(u"IDP_UPG_ABOUT") {}
};

std::shared_ptr<const platform::Picture> icon_picture() {
    const HIMG image = LoadResImg(u"IDB_UPGRADE_AGENT");
    const platform::Picture* const picture = GetImgPicture(image);
    auto copy = picture ? picture->copy(picture->bounds()) : nullptr;
    DestroyImg(image);
    return copy;
}

}  // namespace

// The window that covers the screen during an upgrade and is hidden otherwise. It also gets the
// clicks on the icon.
class CoverFrame : public Frame {
 public:
    CoverFrame() : Frame(kProfile, u"IDFRM_UPGRADE") {}

    Panel* OnNewPanel(const char16_t* name) override {
        return name && Id(name) == Id(u"IDP_UPG_COVER") ? new CoverPanel : nullptr;
    }

    const MessageMap* GetMessageMap() const override {
        static const MessageMap map{Frame::GetMessageMap(),
                                    {on_message(kMsgIcon, &CoverFrame::OnIcon),
                                     on_command(u"IDM_UPG_ABOUT", &CoverFrame::OnAbout),
                                     on_command(u"IDM_UPG_OPTION", &CoverFrame::OnOption),
                                     on_command(u"IDM_UPG_EXIT", &CoverFrame::OnExit)}};
        return &map;
    }

 private:
    Param OnIcon(Param x, Param y) {
        CMenu(LoadMenuW(u"IDM_UPG")).TrackPopupMenu({int32_t(x), int32_t(y)}, this);
        return 0;
    }
    void OnAbout() { AboutPanel().DoModal(); }
    void OnOption() {
        PortPanel panel;
        if (panel.DoModal() == IDOK) write_agent_port(panel.port());
    }
    void OnExit() { AppExit(0); }
};

AgentApp::AgentApp()
    : WinAppCmn(0, kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppUpgradeAgent) {}

AgentApp::~AgentApp() = default;

bool AgentApp::InitInstance() {
    if (!WinAppCmn::InitInstance()) return false;
    frame_ = new CoverFrame;
    if (!OpenFrame(frame_, kShowHidden)) return false;
    agent_ = std::make_unique<UpgradeAgent>(*this);
    const std::u16string failure = agent_->Start();
    if (!failure.empty()) {
        MsgBox(failure.c_str(), u"Failed", MB_OK | MB_ICONERROR);
        return false;
    }
    if (const auto picture = icon_picture()) {
        platform::desktop::show_status_icon(
            {"znupagent", LoadStringW(u"IDS_UPG_TITLE"), picture, frame_->m_hWnd, kMsgIcon});
    }
    PostInitInstance();
    return true;
}

int AgentApp::ExitInstance() {
    agent_.reset();
    return WinAppCmn::ExitInstance();
}

std::u16string AgentApp::ChoosePackage() {
    FilePanel panel(kFileOpen, nullptr, 0, u"ZIP File (.zip)|*.zip|");
    platform::bring_to_front(frame_->m_hWnd);
    return panel.DoModal() == IDOK ? panel.GetSelPath() : u"";
}

void AgentApp::Tell(const char16_t* text) { MsgBox(text); }

// Covers the screen and blocks hot keys, so that nobody starts programs or switches off the PC
// while only half of the new version is there.
void AgentApp::ShowUpgrading(bool shown) {
    if (key_hook_) unhook_hot_keys(key_hook_);
    key_hook_ = shown ? hook_hot_keys(nullptr) : 0;
    frame_->ShowWnd(shown ? kShowFullScreen : kShowHidden);
}

}  // namespace zn
