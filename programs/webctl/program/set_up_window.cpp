#include "programs/webctl/program/set_up_window.h"

#include "platform/desktop/dialogs/message_box.h"
#include "platform/kernel/make_thread.h"
#include "platform/text/utf.h"
#include "programs/webctl/console_setup.h"
#include "programs/webctl/console_start.h"

namespace zn {
namespace {

using namespace platform;

constexpr uint32_t kMsgDone = WM_USER;
constexpr uint32_t kBusyId = 301;
constexpr SIZE kSize{400, 112};
constexpr RECT kBusy{20, 56, 380, 88};

}  // namespace

SetUpWindow::SetUpWindow(const PageAddress& page, const RecorderAddress& recorder)
    : PlainDialog(to_utf16(page.host), kSize), page_(page), recorder_(recorder) {}

const MessageMap* SetUpWindow::GetMessageMap() const {
    static const MessageMap map{PlainDialog::GetMessageMap(),
                                {on_message(kMsgDone, &SetUpWindow::end)}};
    return &map;
}

bool SetUpWindow::OnInitDialog() {
    PlainDialog::OnInitDialog();
    busy_.Create(WS_VISIBLE, kBusy, this, kBusyId);
    busy_.SetWindowText(u"Please Wait...");
    working_ = wait_for_thread<std::jthread>([this, window = m_hWnd](const std::stop_token& stop) {
        post_message(window, kMsgDone, 0, as_param(open_console(stop)));
    });
    return true;
}

// Returns what to tell the user, or null.
const char16_t* SetUpWindow::open_console(const std::stop_token& stop) const {
    const auto is_stopped = [&stop] { return stop.stop_requested(); };
    const ConsoleSetup setup = set_up_console(page_.base, is_stopped);
    if (!setup.is_ready || is_stopped()) return setup.message;
    return start_console(console_program(), recorder_, is_stopped);
}

Param SetUpWindow::end(Param, Param trouble) {
    const auto* const text = reinterpret_cast<const char16_t*>(trouble);
    if (text) show_message_box(text, u"Error", BoxIcon::kError, this);
    EndDialog(IDOK);
    return 0;
}

}  // namespace zn
