#include "app/common/application/crash_handler.h"

#include <utility>

#include <dlfcn.h>

#include "app/crash/crash.h"
#include "gui/engine/dialogs/msg_box.h"
#include "gui/engine/loaders/loaders.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/text/format.h"

namespace zn {
namespace {

void* library = nullptr;

#define ZN_ENTRY(name) reinterpret_cast<decltype(&name)>(dlsym(library, #name))

void show_report(const char* name) {
    const std::string folder = platform::native_path(platform::kProgramFolder);
    const std::u16string text =
        platform::format(u"%s\n%hs/%hs", LoadStringW(u"IDS_CRASH_REPORT"), folder, name);
    MsgBox(text.c_str(), nullptr, MB_ICONWARNING);
}

}  // namespace

ZnCrashHandler::ZnCrashHandler(int show_dialog) {
    library = dlopen((platform::built_folder() + "/libzncrash.so").c_str(), RTLD_NOW);
    if (!library) return;
    if (ZN_ENTRY(SetShowDlg) && ZN_ENTRY(StartCrashReports) && ZN_ENTRY(StopCrashReports) &&
        ZN_ENTRY(TellOfCrashReports)) {
        ZN_ENTRY(SetShowDlg)(show_dialog);
        ZN_ENTRY(StartCrashReports)();
    } else {
        dlclose(std::exchange(library, nullptr));
    }
}

ZnCrashHandler::~ZnCrashHandler() {
    if (!library) return;
    ZN_ENTRY(StopCrashReports)();
    dlclose(std::exchange(library, nullptr));
}

void ZnCrashHandler::TellOfReports() {
    if (library) ZN_ENTRY(TellOfCrashReports)(show_report);
}

}  // namespace zn
