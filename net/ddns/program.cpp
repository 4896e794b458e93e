#include "net/ddns/program.h"

#include "common/files/fs.h"
#include "common/program/module_path.h"
#include "common/registry/registry.h"
#include "platform/programs/start.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

constexpr char16_t kProgram[] = u"znddns.exe";
constexpr char16_t kWindowTitle[] = u"DDNS Client";

constexpr char16_t kSettings[] = u"SOFTWARE\\DDNSClient";
constexpr char16_t kStartedWithPc[] = u"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Run";
constexpr char16_t kStartName[] = u"DDNS_Client";

// What its window understands.
constexpr uint32_t kWindowMessage = 2077;
constexpr uint32_t kReconnectMessage = 2524;
enum WindowCommand { kRaise = 1, kShow = 2, kClose = 3 };

bool tell(uint32_t message, platform::Param command) {
    const platform::HWND window = platform::find_window(nullptr, kWindowTitle);
    return window && platform::post_message(window, message, command, 0);
}

int number(const char16_t* name) {
    uint32_t value = 0;
    get_reg_dword(HKEY_LOCAL_MACHINE, kSettings, name, &value);
    return static_cast<int>(value);
}

}  // namespace

int ddns_start_window() {
    // The full path: a file of this name in some current folder is not ours.
    ZnStringW program;
    GetModuleDir(program);
    program += u"\\";
    program += kProgram;
    if (!fs_is_exist(program)) {
        char16_t path[128];
        if (!ddns_get_sync_run(path)) return 0;
        program = path;
    }
    return platform::start_program(program.str());
}

int ddns_show_window() {
    if (!tell(kWindowMessage, kRaise) || !tell(kWindowMessage, kShow)) return 0;
    platform::bring_to_front(platform::find_window(nullptr, kWindowTitle));
    return 1;
}

int ddns_close_window() { return tell(kWindowMessage, kClose); }

int ddns_re_connect() { return tell(kReconnectMessage, 0); }

int ddns_run_window() { return 1; }

int ddns_set_auto_service(int on) {
    return set_reg_dword(HKEY_LOCAL_MACHINE, kSettings, u"AutoService", on);
}

int ddns_get_auto_service() { return number(u"AutoService"); }

int ddns_set_sync_run(const char16_t* path, int on) {
    if (on == 1 && !set_reg_str(HKEY_LOCAL_MACHINE, kSettings, u"ModuleName", path)) return 0;
    return set_reg_dword(HKEY_LOCAL_MACHINE, kSettings, u"AutoSyncRun", on);
}

int ddns_get_sync_run(char16_t (&path)[128]) {
    const int on = number(u"AutoSyncRun");
    if (on && !get_reg_str(HKEY_LOCAL_MACHINE, kSettings, u"ModuleName", path, std::size(path)))
        *path = 0;
    return on;
}

int ddns_set_start_run(const char16_t* command, int on) {
    if (on == 1) return set_reg_str(HKEY_LOCAL_MACHINE, kStartedWithPc, kStartName, command);
    return platform::remove_registry_value(HKEY_LOCAL_MACHINE, kStartedWithPc, kStartName);
}

int ddns_get_start_run() {
    return platform::read_registry(HKEY_LOCAL_MACHINE, kStartedWithPc, kStartName).has_value();
}

void ddns_set_application(const char16_t* name) {
    set_reg_str(HKEY_LOCAL_MACHINE, kSettings, u"APP_NAME", name);
}

}  // namespace zn
