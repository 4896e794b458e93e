// The frame of every console. It keeps the console connected, lets it take turns with the others of
// its PC, and walks its tables of panels, answers and settings. A console adds its own parts;
// tests/console/least is the smallest example.
#pragma once

#include <map>

#include "app/common/application/frame_cmn.h"
#include "app/common/shared/desktop_lock.h"
#include "app/console/answers.h"
#include "app/console/panel_table.h"
#include "app/panels/consoles/power_off.h"
#include "platform/programs/window_process.h"
#include "services/identity/app_id.h"

namespace zn {

class MdDisp;

// Whether the frame of `console` runs on `thread`, a thread of any program on the PC.
bool is_thread_of(ZnApp console, uint32_t thread);

class ConsoleFrame : public FrameCmn {
 public:
    using FrameCmn::FrameCmn;

    // Creates the context manager, whose events come as the messages of messages.h. False when
    // there is one already. `is_open` holds from here until close().
    bool open();
    bool is_open() const { return open_; }
    // Passes this recorder's answers and notifications to the tables from now on. Consoles call
    // this on kMsgLoggedIn.
    void hear(const AppCtx& recorder);
    // Makes the display's events come as the messages of messages.h.
    void hear(MdDisp& display);
    // Fills the screen or returns to a normal window, as the user's choice and the desktop lock
    // say.
    void fill_screen();

    void OnRelease(ReleaseEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    void OnActivateApp(ActivateAppEvent* event) override;
    Panel* OnNewPanel(const char16_t* name) override;
    const MessageMap* GetMessageMap() const override;

 protected:
    static constexpr uint32_t kFirstContactMs = 1500;  // a recorder silent for longer is away

    // For the constructor. The tables must live as long as the program. If several rows name a
    // panel, the last one makes it. An answer or setting goes to each row that names it, in the
    // order of these calls.
    void use(std::span<const PanelRow> panels) { panels_.push_back(panels); }
    void use(std::span<const AnswerRow> answers) { answers_.push_back(answers); }
    void use(std::span<const SettingsRow> settings) { settings_.push_back(settings); }
    // Gets the answers that neither a table nor ConsoleFrame itself takes.
    virtual void on_other_answer(AppCtx&, const Response&) {}

    // ---- Turns. The consoles that show pictures share the recorder's media sessions, so one
    // console stops its sessions before the next begins. When the console whose turn it is ends or
    // crashes, the console whose turn it was before takes its turn back if its window is in sight.
    // Setup is passed over then. None of these functions is called before open().
    virtual void on_front() {}        // this console has come to the front, or takes its turn back
    virtual void on_shown() {}        // ShowZnApp has brought this console to the front
    virtual void on_other_front() {}  // another console with pictures has come to the front
    static void claim_display();      // makes clip viewers stop playing

    // Removes all recorders, with a kMsgRecorderRemoved for each. A frame with a display calls this
    // before it destroys the display.
    void close();

    PowerOff power_;

 private:
    void on_frame_active(uint32_t thread) override;
    bool ask_about_end(bool also_behind) override;
    void take_turn_back();
    void take(const Response& answer);
    void take_settings(const ipkey& recorder, const PKB_GET_CFG_RSP& record);
    void reload(const ipkey& recorder, uint32_t type);

    std::vector<std::span<const PanelRow>> panels_;
    std::vector<std::span<const AnswerRow>> answers_;
    std::vector<std::span<const SettingsRow>> settings_;
    // The consoles that have had a turn since this one. When all of them have ended, this console
    // takes its turn back. Setup never takes its turn back, so it leaves the list as soon as
    // another console has a turn: after the turns of Watch, Setup and Playback, Watch waits only
    // for the end of Playback.
    std::map<ZnApp, platform::WindowProcess> came_after_;
    DesktopLock lock_;
    bool open_ = false;
};

}  // namespace zn
