#include "app/common/programs/programs.h"

#include "app/common/programs/messages.h"
#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "platform/files/root.h"
#include "platform/machine/folders.h"
#include "platform/programs/starting/start.h"
#include "platform/text/format.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

using platform::HWND;

// Empty when the suite has no such program.
std::u16string program_path(uint32_t id) {
    const char16_t* const file = GetZnAppFileName(id);
    return file ? platform::format(u"%s\\%s", platform::kProgramFolder, file) : u"";
}

// The file with the application id of the console to which `program` gives the screen back.
std::u16string way_back_path(ZnApp program) {
    return platform::format(u"%s\\znapp%04d.dat", platform::app_data_folder(), uint32_t{program});
}

void leave_way_back(uint32_t target) {
    const uint32_t own = GetZnAppId();
    if (target == own || !(IsZnApp(kAppWatch) || IsZnApp(kAppPlayback))) return;
    fs_replace_file(way_back_path(GetZnApp(target)).c_str(), &own, sizeof own);
}

}  // namespace

std::u16string frame_class_name(uint32_t id) { return platform::format(u"ZNGUI_Frame_%08x", id); }
std::u16string app_window_title(uint32_t id) { return platform::format(u"znapp_%08x", id); }

HWND GetZnAppFrameWnd(uint32_t id) {
    return platform::find_window(frame_class_name(id).c_str(), nullptr);
}

constexpr char16_t kUpAgentClass[] = u"Zorvane upgrade agent";
HWND GetUpAgentApp() { return platform::find_window(kUpAgentClass, nullptr); }
bool has_up_agent_screen() {
    return GetUpAgentApp() && !platform::find_window(kUpAgentClass, u"without a screen");
}

int IsInstalledZnApp(uint32_t id) {
    const std::u16string path = program_path(id);
    return !path.empty() && fs_is_exist(path.c_str());
}

int IsExecZnApp(uint32_t id, int started) {
    return GetZnAppFrameWnd(id) &&
           (!started || platform::find_window(nullptr, app_window_title(id).c_str()));
}

int ExecZnApp(uint32_t id, const char16_t* command_line) {
    if (!IsInstalledZnApp(id)) return 0;
    leave_way_back(id);
    std::vector<std::u16string> arguments;
    if (command_line && *command_line) arguments.push_back(command_line);
    return platform::start_program(program_path(id), arguments);
}

int ShowZnApp(uint32_t id, HWND frame, int tell_shown, int) {
    if (!frame) frame = GetZnAppFrameWnd(id);
    if (!frame) return 0;
    leave_way_back(id);
    if (!platform::send_message(frame, g_uRaiseFrameMsg, 0, 0)) return 0;
    if (tell_shown) platform::send_message(frame, g_uShowConsoleMsg, id, 0);
    return 1;
}

int show_or_start(uint32_t id) { return ShowZnApp(id, nullptr, 1) || ExecZnApp(id, nullptr); }

int GetLastActivateZnApp(ZnApp& application) {
    uint32_t id = 0;
    FileIO file;
    if (!file.Open(way_back_path(GetZnApp()).c_str(), kFileRead) ||
        file.Read(&id, sizeof id) != sizeof id)
        return 0;
    application = GetZnApp(id);
    return 1;
}

}  // namespace zn
