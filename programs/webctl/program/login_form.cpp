#include "programs/webctl/program/login_form.h"

#include "platform/desktop/dialogs/message_box.h"
#include "platform/kernel/make_thread.h"
#include "platform/text/scan.h"
#include "platform/text/utf.h"
#include "programs/webctl/console_start.h"

namespace zn {
namespace {

using namespace platform;

constexpr uint32_t kMsgChecked = WM_USER;
enum Id : uint32_t { kId = 201, kPassword, kPort };

constexpr SIZE kSize{400, 308};
constexpr RECT kIdField{20, 72, 380, 104}, kPasswordField{20, 136, 380, 168};
constexpr RECT kPortField{20, 200, 140, 232}, kLogin{284, 256, 380, 288};
constexpr int kRadius = 5;
constexpr int kLongestName = 255, kPortDigits = 5;

uint32_t port_of(const std::u16string& text) {
    uint32_t port = 0;
    scan(text.c_str(), u"%u", &port);
    return port <= UINT16_MAX ? port : 0;
}

}  // namespace

LoginForm::LoginForm(const std::string& host) : PlainDialog(to_utf16(host), kSize), host_(host) {}

const MessageMap* LoginForm::GetMessageMap() const {
    static const MessageMap map{PlainDialog::GetMessageMap(),
                                {on_message(kMsgChecked, &LoginForm::take_answer)}};
    return &map;
}

bool LoginForm::OnInitDialog() {
    PlainDialog::OnInitDialog();
    const auto add_field = [this](CEdit& field, uint32_t style, const RECT& rect, Id id) {
        field.Create(WS_VISIBLE | WS_TABSTOP | style, inflated(rect, -8, -2), this, id);
    };
    add_field(id_, 0, kIdField, kId);
    add_field(password_, ES_PASSWORD, kPasswordField, kPassword);
    add_field(port_, ES_NUMBER, kPortField, kPort);
    for (CEdit* const field : {&id_, &password_}) field->LimitText(kLongestName);
    port_.LimitText(kPortDigits);
    port_.SetWindowText(u"12000");
    add_button(login_, u"Log in", kLogin, IDOK);
    return true;
}

void LoginForm::paint_event(HDC dc) const {
    const auto draw_field = [&](const char16_t* label, const RECT& field) {
        draw_label(dc, label, field);
        fill_round_rect(dc, field, kRadius, look::kWindow);
        fill_round_rect(dc, field, kRadius, look::kFaint, 1);
    };
    draw_field(u"User", kIdField);
    draw_field(u"Password", kPasswordField);
    draw_field(u"Port", kPortField);
}

void LoginForm::OnOK() {
    if (checking_.joinable()) return;
    if (is_console_open())
        return show_message_box(u"The web console is open already. Close it first.", u"Information",
                                BoxIcon::kInformation, this);
    recorder_ = {to_utf16(host_), id_.GetWindowText(), password_.GetWindowText(),
                 port_of(port_.GetWindowText())};
    login_.EnableWindow(false);
    checking_ = wait_for_thread<std::jthread>([this, window = m_hWnd](const std::stop_token& stop) {
        check(stop);
        post_message(window, kMsgChecked, 0, 0);
    });
}

void LoginForm::check(const std::stop_token& stop) {
    // Only this check uses the address. The console gets the host name, so that it can look the
    // name up again when the recorder gets a new address.
    const std::string address = address_of(host_, stop);
    if (address.empty()) return recorder_.address.clear();
    answer_ = check_login(address, recorder_.port, recorder_.id, recorder_.password, stop);
}

Param LoginForm::take_answer(Param, Param) {
    checking_ = {};
    const auto tell = [this](const char16_t* text) {
        show_message_box(text, u"Error", BoxIcon::kError, this);
    };
    if (recorder_.address.empty()) {
        tell(u"The recorder cannot be found. Is the network there?");
        EndDialog(IDCANCEL);
    } else if (answer_.accepted) {
        EndDialog(IDOK);
    } else {
        login_.EnableWindow();
        password_.SetFocus();
        password_.SetSel(0, -1);
        if (answer_.message) tell(answer_.message);
        tell(u"You are not logged in.");
    }
    return 0;
}

}  // namespace zn
