// Ending other programs of the suite, and the PC.
#include <thread>

#include "app/common/programs/messages.h"
#include "app/common/programs/programs.h"
#include "common/diagnostics/debug_output.h"
#include "common/sync/objects.h"
#include "platform/machine/control.h"
#include "platform/machine/options.h"
#include "platform/programs/window_process.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

using namespace std::chrono_literals;

struct Leaver {
    ZnApp program;
    uint32_t wait_ms;
};

// The recorder comes last, and has time to close its recordings.
constexpr Leaver kLeavers[] = {
    {kAppShell, 1000},  {kAppWatch, 1000},     {kAppPlayback, 1000}, {kAppQuery, 1000},
    {kAppSetup, 1000},  {kAppBackup, 1000},    {kAppEmap, 1000},     {kAppEmergency, 1000},
    {kAppHealth, 1000}, {kAppServer, 180'000},
};

bool is_gone(uint32_t id) {
    const char16_t* const mark = GetZnAppId(id);
    return !GetZnAppFrameWnd(id) && !(mark && IsRegSingleInst(mark));
}

// False when the system refuses.
bool ask_system(int type) {
    if (type == kExitReboot) return platform::restart_machine();
    if (type == kExitLogOff) return platform::end_desktop_session();
    return type == kExitShutDown && platform::switch_off_machine();
}

}  // namespace

int ExitZnApp(uint32_t id, uint32_t wait_ms) {
    platform::post_message(platform::HWND_BROADCAST, g_uExitAppMsg, id, 0);
    const auto limit = std::chrono::steady_clock::now() + std::chrono::milliseconds(wait_ms);
    while (!is_gone(id)) {
        if (std::chrono::steady_clock::now() >= limit) return 0;
        // Answers other programs meanwhile: a frame that becomes active sends a message to all
        // frames, and waits for their answers.
        platform::handle_sent_messages();
        std::this_thread::sleep_for(20ms);
    }
    return 1;
}

// Skips a recorder that runs without a window. It belongs to the service or user that started it,
// and the system asks it to end when the PC shuts down.
void ExitZnSoftware(uint32_t caller) {
    for (const auto& [program, wait_ms] : kLeavers) {
        const uint32_t id = GetZnAppId(program);
        const platform::HWND frame = GetZnAppFrameWnd(id);
        if (id == caller || !frame) continue;
        const platform::WindowProcess process(frame);
        if (!ExitZnApp(id, wait_ms)) process.kill();
    }
}

int ExitZnSystem(int type, int end_programs, uint32_t caller) {
    if (!platform::options().power) {
        ZnTrace(u"The PC stays on: its file \"options\" does not allow power.\n");
        return 0;
    }
    const uint32_t recorder = GetZnAppId(kAppServer);
    const bool ends_recorder = end_programs && caller != recorder && GetZnAppFrameWnd(recorder);
    if (end_programs) ExitZnSoftware(caller);
    if (ask_system(type)) return 1;
    if (ends_recorder) ExecZnApp(recorder, nullptr);  // the PC stays on, and goes on recording
    return 0;
}

}  // namespace zn
