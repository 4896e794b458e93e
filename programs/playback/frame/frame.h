// The playback console's window. It keeps the tables of messages, commands and timers, and hands
// the work to small objects by subject, all of which act on the current recorder.
#pragma once

#include "app/console/console_frame.h"
#include "common/time/time_format.h"
#include "media/base/models.h"

namespace zn {

class PlbBackup;
class Days;
class PlbKeypad;
class MdDisp;
class Player;
class Recorders;
class Views;

class PlbFrame : public ConsoleFrame {
 public:
    PlbFrame();
    ~PlbFrame() override;

    Player& player() const;        // playing/player.h
    Days& days() const;            // playing/days.h
    Views& views() const;          // display/views.h
    Recorders& recorders() const;  // frame/recorders.h
    PlbKeypad& keypad() const;     // frame/keypad.h
    PlbBackup& backup() const;     // copies/backup.h

    MdDisp* GetMdDisp() const;  // never null
    // The formats of this PC's recorder; empty until it has told them.
    const TimeFormat& time_format() const { return time_format_; }
    void set_time_format(TimeFormat format) { time_format_ = std::move(format); }
    const char16_t* GetDateFormat() const { return time_format_.date.c_str(); }
    const char16_t* GetTimeFormat() const { return time_format_.time.c_str(); }
    static int IsQryMode();
    // Makes the display draw into the picture control of the page that is shown.
    void UpdateDispRect();
    void SelectSvr(const ipkey& key);  // makes it the current recorder

    CWnd* OnNewCtrl(const char16_t* name, uint32_t type) override;
    void OnInit(InitEvent* event) override;
    void OnRelease(ReleaseEvent* event) override;
    void OnSize(SizeEvent* event) override;
    void OnMove(MoveEvent* event) override;
    void onIdleUpdUI() override;
    const CmdMap* GetCmdMap() const override;
    const MessageMap* GetMessageMap() const override;

 private:
    struct Parts;

    bool open_display();
    void on_front() override;
    void on_shown() override;
    void on_other_front() override;
    void take_over();
    void stand_back();
    void go_to_console(uint32_t application, int right);

    const std::unique_ptr<Parts> parts_;
    TimeFormat time_format_;
};

PlbFrame* GetPlbFrame();  // null while there is none

}  // namespace zn
