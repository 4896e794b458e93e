#include "install/uninstall/removal_panel.h"

#include "gui/controls/buttons/button.h"
#include "gui/controls/signs/prgs_ctrl.h"
#include "gui/engine/engine.h"
#include "platform/kernel/make_thread.h"
#include "platform/text/utf.h"

namespace zn {
namespace {

constexpr uint32_t kMsgSetupNotify = WM_USER + 442;
enum Notice : Param { kAllDone = 1, kProgress = 3 };

}  // namespace

RemovalPanel::~RemovalPanel() {
    if (thread_.joinable()) thread_.join();
}

const MessageMap* RemovalPanel::GetMessageMap() const {
    static const MessageMap map{Panel::GetMessageMap(),
                                {on_message(kMsgSetupNotify, &RemovalPanel::OnSetupNotify)}};
    return &map;
}

void RemovalPanel::OnInit(InitEvent* event) {
    Panel::OnInit(event);
    SetResizing(0);
    GetWndItem(u"IDC_OK")->ShowWindow(SW_HIDE);
    GetCtrl<PrgsCtrl>(u"IDC_UNI_PROGRESS")->SetRange(0, removal_.line_count());
    thread_ = platform::wait_for_thread([this, window = m_hWnd] {
        removed_ = removal_.Run([&](size_t done, const std::string& name) {
            {
                std::lock_guard lock(mutex_);
                name_ = name;
            }
            post_message(window, kMsgSetupNotify, kProgress, done);
        });
        post_message(window, kMsgSetupNotify, kAllDone, 0);
    });
}

Param RemovalPanel::OnSetupNotify(Param notice, Param done) {
    if (notice == kProgress) {
        std::lock_guard lock(mutex_);
        GetCtrl<PrgsCtrl>(u"IDC_UNI_PROGRESS")->SetPos(done);
        SetChildWndText(u"IDC_UNI_TEXT", platform::to_utf16(name_));
        return 0;
    }
    thread_.join();
    ended_ = true;
    SetChildWndText(u"IDC_UNI_TEXT",
                    platform::to_utf16(removal_result(product_, removal_, removed_)));
    GetWndItem(u"IDC_UNI_PROGRESS")->ShowWindow(SW_HIDE);
    GetWndItem(u"IDC_OK")->ShowWindow(SW_SHOW);
    GetWndItem(u"IDC_OK")->SetFocus();
    return 0;
}

int RemovalPanel::OnCommand(CmdEvent* event) {
    if (event->code == BN_CLICKED && event->id == Id(u"IDC_OK")) return close(), 1;
    return Panel::OnCommand(event);
}

void RemovalPanel::close() {
    if (ended_) EndDialog(removed_ ? IDOK : IDCANCEL);
}

std::string removal_result(const std::string& product, const Removal& removal, bool removed) {
    if (removed) return product + " has been removed.";
    return (removal.has_list() ? "" : "File list not found.\n") + product +
           " could not be removed.";
}

}  // namespace zn
