// IDP_LOG: the newest events since the user has logged in. They are shown once a second, so that a
// storm of them costs little.
#pragma once

#include <deque>
#include <string>

#include "gui/engine/panels/panel.h"

namespace zn {

class LogCtrl;

class WchLogPanel : public Panel {
 public:
    // Returns 0, and adds nothing, while nobody is logged in.
    int AddLine(const SYSTEMTIME& time, std::u16string source, std::u16string description);
    void set_formats(const char16_t* date, const char16_t* time);

    void OnInit(InitEvent* event) override;
    void OnSize(SizeEvent* event) override;
    void onIdleUpdUI() override;
    int OnTimer(TimerEvent* event) override;

 private:
    struct Line {
        SYSTEMTIME time;
        std::u16string source, description;
    };

    LogCtrl* list() const;
    void show_pending(LogCtrl& list);

    std::deque<Line> pending_;
};

WchLogPanel* GetLogPanel();  // null when the frame has none

// Adds a line with the current time.
void write_log(std::u16string source, std::u16string description);

}  // namespace zn
