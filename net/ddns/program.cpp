#include "net/ddns/program.h"

#include "common/files/fs.h"
#include "common/program/module_path.h"
#include "common/registry/registry.h"
#include "common/sync/cs.h"
#include "platform/programs/starting/child.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

constexpr char16_t kProgram[] = u"znddns";

constexpr char16_t kSettings[] = u"SOFTWARE\\DDNSClient";
constexpr char16_t kStartedWithPc[] = u"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Run";
constexpr char16_t kStartName[] = u"DDNS_Client";

// Time for the program to tell the server that the PC goes offline.
constexpr std::chrono::seconds kGoodbye(3);

// The DDNS program that this process has started.
struct Started {
    Cs lock;
    std::optional<platform::ChildProgram> program;

    static Started& instance() {
        static Started started;
        return started;
    }
};

bool tell(uint32_t message, platform::Param command) {
    const platform::HWND window = platform::find_window(nullptr, kDdnsWindowTitle);
    return window && platform::post_message(window, message, command, 0);
}

int number(const char16_t* name) {
    uint32_t value = 0;
    get_reg_dword(HKEY_LOCAL_MACHINE, kSettings, name, &value);
    return static_cast<int>(value);
}

}  // namespace

int ddns_start_window() {
    // Uses the full path, because a file of this name in the current folder isn't ours.
    ZnStringW program;
    GetModuleDir(program);
    program += u"\\";
    program += kProgram;
    if (!fs_is_exist(program)) {
        char16_t path[128];
        if (!ddns_get_sync_run(path)) return 0;
        program = path;
    }
    Started& started = Started::instance();
    CsGuard guard(started.lock);
    if (started.program && !started.program->wait({})) return 1;  // it runs
    return started.program.emplace().start(program.str()) == 0;
}

void ddns_end_started() {
    Started& started = Started::instance();
    CsGuard guard(started.lock);
    started.program.reset();
}

int ddns_show_window() {
    if (!tell(kDdnsWindowMessage, kDdnsRaise) || !tell(kDdnsWindowMessage, kDdnsShow)) return 0;
    platform::bring_to_front(platform::find_window(nullptr, kDdnsWindowTitle));
    return 1;
}

int ddns_close_window() {
    const bool told = tell(kDdnsWindowMessage, kDdnsClose);
    {
        Started& started = Started::instance();
        CsGuard guard(started.lock);
        if (told && started.program) started.program->wait(kGoodbye);
    }
    ddns_end_started();
    return told;
}

int ddns_re_connect() { return tell(kDdnsReconnectMessage, 0); }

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
