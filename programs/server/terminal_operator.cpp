#include "programs/server/terminal_operator.h"

#include <chrono>
#include <future>
#include <memory>
#include <utility>

#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"
#include "platform/windows/message.h"
#include "programs/server/first_drives.h"
#include "programs/server/log_line.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/network_state.h"
#include "server/engine/context/server_accounts.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/context/store/drive_scan.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/recording/engine.h"
#include "services/time/trusted_clock.h"

namespace zn {

using platform::format;

constexpr size_t kMostUnprinted = 1000;

TerminalOperator::TerminalOperator(std::optional<std::string> allocate)
    : allocate_(std::move(allocate)), printer_(kMostUnprinted), watcher_(1) {}

// Waits until the last lines are printed, but only a moment if the terminal takes none.
TerminalOperator::~TerminalOperator() {
    constexpr std::chrono::seconds kPatience{1};
    const auto printed = std::make_shared<std::promise<void>>();
    if (printer_.Post([printed] { printed->set_value(); })) {
        printed->get_future().wait_for(kPatience);
    }
    printer_.Stop();
}

void TerminalOperator::Print(std::string line) {
    printer_.Post([this, line = std::move(line) + '\n'] {
        constexpr int64_t kLook = 50;
        output_.Write(line, [this] { return printer_.Pause(kLook); });
    });
}

// --- Questions ----------------------------------------------------------------------------------

void TerminalOperator::OnWaitingForDrive(char16_t letter) {
    Print(format("Waiting for drive %c:, which holds recordings", char(letter)));
}

bool TerminalOperator::AllocateDrives(std::vector<DB_ALLOC_ITEM>& drives, std::u16string& why_not) {
    if (allocate_) return choose_first_drives(*allocate_, drives, why_not);
    why_not =
        u"No drive holds recordings yet. To record on new drives, start the recorder with "
        u"--allocate.";
    return false;
}

DvrSvrCtx::ConvertAnswer TerminalOperator::AskConversion() {
    Print("Converting the recordings of the previous version");
    return DvrSvrCtx::kConvert;
}

// --- News ---------------------------------------------------------------------------------------

void TerminalOperator::OnLogOpened(ServerLog& log) {
    log.AddListener(
        [this](LogLevel level, LogType, const std::u16string& text) { TellRecord(level, text); });
}

void TerminalOperator::OnStarted() {
    watcher_.Post([this] { WaitForPictures(); });
}

void TerminalOperator::OnEnding(Ending ending, const std::u16string& reason) {
    if (ending_) return;
    ending_ = ending;
    reason_ = platform::to_utf8(reason);
    platform::post_quit_message(0);
}

// With every camera off or waiting for an event, there may be no picture for days. Then we say so,
// and start to print the log.
void TerminalOperator::WaitForPictures() {
    constexpr int64_t kPatience = 5 * kSecond, kForTheOthers = kSecond, kLook = 50;
    DvrEngine& engine = *context_->GetDvrEngine();
    const int64_t started = hqtime_now_ms();
    while (engine.recorded_pictures() == 0) {
        if (!watcher_.Pause(telling_log_ ? kSecond : kLook)) return;
        if (telling_log_ || hqtime_now_ms() - started < kPatience) continue;
        Print(format("Listening on port %d; %s", context_->network().port.load(),
                     context_->store().IsPartitionFull() ? "the drives are full"
                                                         : "nothing is being recorded yet"));
        TellWhereThingsAre();
    }
    for (int64_t waited = 0; waited < kForTheOthers; waited += kLook) {
        const auto [recording, in_use] = CountCameras();
        if (recording == in_use) break;
        if (!watcher_.Pause(kLook)) return;
    }
    engine.UpdateTableHeader();
    TellRecording();
    if (!telling_log_) TellWhereThingsAre();
}

TerminalOperator::Cameras TerminalOperator::CountCameras() const {
    const CameraStates& states = context_->states();
    Cameras cameras;
    for (int camera = 0; camera < context_->GetCamCount(); camera++) {
        const bool recording = states.GetRecType(camera) != 0;
        cameras.recording += recording;
        cameras.in_use += recording || !(states.GetCamState(camera) & kCameraOff);
    }
    return cameras;
}

void TerminalOperator::TellRecording() {
    std::string folders;
    const ZNBEngine* const store = context_->store().engine();
    for (const DB_ALLOC_ITEM& drive : context_->store().GetHddDrives()) {
        const std::u16string folder = storage_path(drive);
        // Another recorder may be using this storage.
        if (!drive.in_use || !store || store->GetStorageState(folder) != StorageState::kWorks) {
            continue;
        }
        folders += (folders.empty() ? "" : " and ") + platform::native_path(folder);
    }
    const auto [recording, in_use] = CountCameras();
    const std::string of_all = recording < in_use ? format(" of %d", in_use) : "";
    Print(format("Recording %d%s camera%s to %s; consoles connect to port %d", recording, of_all,
                 in_use == 1 ? "" : "s", folders, context_->network().port.load()));
}

void TerminalOperator::TellWhereThingsAre() {
    const std::string& root = platform::root_folder();
    Print(format("  %s/cameras says what each camera shows", root));
    Print(format("  %s/drives says where recordings go, and how much room they may take", root));
    if (!web_page_.empty()) Print(format("  %s is the page for browsers on other PCs", web_page_));
    const auto login = context_->accounts().Lock()->UserCheckPwd(u"admin", u"");
    if (login == Account::kAccepted || login == Account::kChangePassword) {
        Print("  The user \"admin\" has no password yet");
    }
    Print("  Ctrl-C stops the recorder. The event log follows.");
    telling_log_ = true;
}

// Prints only the critical lines until WaitForPictures has announced the whole log.
void TerminalOperator::TellRecord(LogLevel level, const std::u16string& text) {
    if (!telling_log_ && level > kLogCritical) return;
    const SYSTEMTIME now = utime_to_localstm(trusted_now());
    Print(platform::to_utf8(log_line(now, level, text)));
}

}  // namespace zn
