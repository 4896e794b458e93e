// The operator of a recorder without a screen. It never waits for an answer. On the standard output
// it says whether the recorder records, and then prints the event log.
#pragma once

#include <atomic>
#include <optional>

#include "common/log/event_log.h"
#include "programs/server/patient_output.h"
#include "programs/server/workspace/workspace.h"

namespace zn {

// Must live longer than the workspace.
class TerminalOperator : public Operator {
 public:
    // `allocate`: the letters for choose_first_drives; without it no new store is made.
    explicit TerminalOperator(std::optional<std::string> allocate);
    ~TerminalOperator() override;
    // Call this before the workspace is destroyed, because the watcher looks into it.
    void StopWatching() { watcher_.Stop(); }

    // Why the message loop was ended.
    Ending ending() const { return ending_.value_or(Ending::kClosed); }
    const std::string& reason() const { return reason_; }

    void OnWaitingForDrive(char16_t letter) override;
    bool AllocateDrives(std::vector<DB_ALLOC_ITEM>& drives, std::u16string& why_not) override;
    void OnLogOpened(ServerLog& log) override;
    DvrSvrCtx::ConvertAnswer AskConversion() override;
    void OnInitialised(DvrSvrCtx& context) override { context_ = &context; }
    void OnWebPage(const std::string& address) override { web_page_ = address; }
    void OnStarted() override;
    void OnEnding(Ending ending, const std::u16string& reason) override;

 private:
    void WaitForPictures();
    struct Cameras {
        int recording = 0, in_use = 0;
    };
    Cameras CountCameras() const;
    void TellRecording();
    void TellWhereThingsAre();
    void TellRecord(LogLevel level, const std::u16string& text);
    void Print(std::string line);

    const std::optional<std::string> allocate_;
    DvrSvrCtx* context_ = nullptr;
    std::optional<Ending> ending_;
    std::string reason_;
    std::string web_page_;
    std::atomic<bool> telling_log_ = false;

    const PatientOutput output_;
    Worker printer_;  // so that a stopped terminal doesn't stop threads that write to the log
    Worker watcher_;
};

}  // namespace zn
