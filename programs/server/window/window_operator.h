// The operator of a recorder with a screen. It asks the owner in dialogs, and shows him news in the
// window.
//
// It belongs to the GUI thread. The start-up thread and the log's writers reach it by messages.
#pragma once

#include <deque>
#include <mutex>
#include <optional>

#include "common/log/event_log.h"
#include "gui/engine/application/wndless.h"
#include "programs/server/workspace/workspace.h"

namespace zn {

class SvrDbLoadingPanel;
class ZnShl;

class WindowOperator : public Operator, public Wndless {
 public:
    // `failure` gets the reason when the first start fails. A recorder that has run tries again
    // instead.
    WindowOperator(ZnShl& shell, std::u16string& failure);
    // Stops the recorder. No dialog may be open any more.
    ~WindowOperator() override;

    // Call this once the frame exists. The frame is shown when the recorder has started.
    void Begin();
    void Start();
    void Stop();
    bool is_running() const { return running_; }
    // Shows the window in the language that the settings name.
    void FollowLanguage();

    void OnWaitingForDrive(char16_t letter) override;
    bool AllocateDrives(std::vector<DB_ALLOC_ITEM>& drives, std::u16string& why_not) override;
    void OnLogOpened(ServerLog& log) override;
    DvrSvrCtx::ConvertAnswer AskConversion() override;
    void OnInitialised(DvrSvrCtx& context) override;
    void OnStarted() override;
    void OnEnding(Ending ending, const std::u16string& reason) override;

    int OnTimer(TimerEvent* event) override;
    const MessageMap* GetMessageMap() const override;

 private:
    struct Line {
        std::u16string text;
        bool needs_a_look;
    };

    void Tell(LogLevel level, const std::u16string& text);  // from any thread
    void OnMsgLines();
    Param OnMsgChooseDrives(Param drives, Param);
    void OnMsgRestart();
    void OnMsgFailed();
    void SetRunning(bool running);
    bool goes_on() const { return has_run_ || getenv(kHasRun); }
    void DropWorkspace();
    void CloseLoadingPanel();

    ZnShl& shell_;
    std::u16string& failure_;
    HWND window_ = nullptr;  // m_hWnd, for other threads

    std::mutex lock_;  // guards the lines that are not in the list yet
    std::deque<Line> lines_;

    std::optional<SvrWorkspace> workspace_;
    DvrSvrCtx* context_ = nullptr;  // null until the start-up has initialised it
    bool running_ = false, has_run_ = false;
    std::unique_ptr<SvrDbLoadingPanel> loading_;
};

}  // namespace zn
