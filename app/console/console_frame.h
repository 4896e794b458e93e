// The frame of every console. It keeps the console connected, lets it take turns with the others of
// its PC, and walks its tables of panels, answers and settings. A console adds what is its own;
// tests/console/least is the least.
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

// Whether that console's frame runs on this thread of the PC.
bool is_thread_of(ZnApp console, uint32_t thread);

class ConsoleFrame : public FrameCmn {
 public:
    using FrameCmn::FrameCmn;

    // Has the context manager's events come as the messages of messages.h. From here until the
    // frame's end it is in use. False when there is a manager already.
    bool open();
    bool is_open() const { return open_; }
    // In kMsgLoggedIn: what this recorder answers and tells goes to the tables.
    void hear(const AppCtx& recorder);
    // The display's events come as the messages of messages.h.
    void hear(MdDisp& display);
    void fill_screen();  // or no longer, as its user and the lock want it

    void OnRelease(ReleaseEvent* event) override;
    int OnKeyPress(KeyEvent* event) override;
    int OnTimer(TimerEvent* event) override;
    void OnActivateApp(ActivateAppEvent* event) override;
    Panel* OnNewPanel(const char16_t* name) override;
    const MessageMap* GetMessageMap() const override;

 protected:
    // For the constructor: tables that live as long as the program. The last one that names a panel
    // makes it; what a recorder tells goes to each one that names it, in this order.
    void use(std::span<const PanelRow> panels) { panels_.push_back(panels); }
    void use(std::span<const AnswerRow> answers) { answers_.push_back(answers); }
    void use(std::span<const SettingsRow> settings) { settings_.push_back(settings); }
    virtual void on_other_answer(AppCtx&, const Response&) {}  // one that no table names

    // ---- Turns. The consoles that show pictures share the recorder's media sessions: one stops
    // them before the next begins. When the one whose turn it is ends or crashes, the one before
    // takes its turn back. None of these is called before open().
    virtual void on_front() {}        // this console has come to the front
    virtual void on_shown() {}        // another program has brought it there
    virtual void on_other_front() {}  // another of those consoles has
    static void claim_display();      // has the others give theirs up

    // Removes all recorders, with their events. Whoever owns a display does it before that ends.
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
    // Who has had a turn since this one's, which comes back when they all have ended.
    std::map<ZnApp, platform::WindowProcess> came_after_;
    DesktopLock lock_;
    bool open_ = false;
};

}  // namespace zn
