// Shows that something goes on while the recorder's console is installed, if need be, and started.
#pragma once

#include <thread>

#include "platform/desktop/dialogs/busy_indicator.h"
#include "platform/desktop/dialogs/plain_dialog.h"
#include "programs/webctl/page_address.h"
#include "programs/webwatch/recorder_line.h"

namespace zn {

// DoModal returns when the console's window is there, the user has been told why not, or he has
// closed this window.
class SetUpWindow : public platform::PlainDialog {
 public:
    SetUpWindow(const PageAddress& page, const RecorderAddress& recorder);

    bool OnInitDialog() override;
    const platform::MessageMap* GetMessageMap() const override;

 private:
    const char16_t* open_console(const std::stop_token& stop) const;
    platform::Param end(platform::Param, platform::Param trouble);

    const PageAddress page_;
    const RecorderAddress recorder_;
    platform::BusyIndicator busy_;
    std::jthread working_;  // asked to stop, and waited for, when the window has gone
};

}  // namespace zn
