// Asks the user for his login, and the recorder whether it accepts it.
#pragma once

#include <thread>

#include "platform/desktop/controls/edit/edit.h"
#include "platform/desktop/dialogs/plain_dialog.h"
#include "programs/webctl/login_check.h"
#include "programs/webwatch/recorder_line.h"

namespace zn {

// DoModal answers IDOK once the recorder has accepted the login.
class LoginForm : public platform::PlainDialog {
 public:
    explicit LoginForm(const std::string& host);

    const RecorderAddress& recorder() const { return recorder_; }

    bool OnInitDialog() override;
    void OnOK() override;
    const platform::MessageMap* GetMessageMap() const override;

 private:
    void paint_event(platform::HDC dc) const override;
    void check(const std::stop_token& stop);
    platform::Param take_answer(platform::Param, platform::Param);

    const std::string host_;
    RecorderAddress recorder_;
    LoginCheck answer_;
    platform::CEdit id_, password_, port_;
    platform::PushButton login_;
    std::jthread checking_;  // while it runs, only this thread uses recorder_ and answer_
};

}  // namespace zn
