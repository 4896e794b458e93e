// znddns tells a dynamic-DNS service where this PC is, as long as the recorder or console that has
// started it runs. One znddns serves the whole PC. A second one waits, and takes over when the
// first one's starter has ended.
#include "common/sync/objects.h"
#include "config/setup_manager.h"
#include "net/ddns/program.h"
#include "platform/files/root.h"
#include "platform/programs/program.h"
#include "platform/windows/message.h"
#include "programs/ddns/updater.h"

namespace zn {
namespace {

using namespace platform;

// When the file is damaged, returns settings that are switched off, so that no service is told
// anything. Only the recorder, which writes the file, mends it.
cfgSET_DDNS load_settings() {
    cfgSET_DDNS settings;
    if (SetupManager().Load(&settings, kSetupDdns, 0) != kSetupDone) return {};
    return settings;
}

int run() {
    const Handle turn = mtx_create(u"__zn_ddns__");
    if (!turn) return 1;
    mtx_lock(turn);
    SetupManager::SetRepositoryName((std::u16string(kProgramFolder) + u"\\setup").c_str());
    if (!load_settings().bsyncStart) return 0;  // switched off while this one waited

    Updater updater(load_settings);
    const WindowProc procedure{
        [](void* self, HWND window, uint32_t message, Param command, Param more) -> Param {
            if (message == kDdnsReconnectMessage) {
                if (!load_settings().bsyncStart) post_quit_message(0);
                static_cast<Updater*>(self)->Refresh();
            } else if ((message == kDdnsWindowMessage && command == kDdnsClose) ||
                       message == WM_CLOSE) {
                post_quit_message(0);
            } else {
                return kDefaultProc(window, message, command, more);
            }
            return 0;
        },
        &updater};
    register_class(u"Zorvane dynamic DNS", 0, kDefaultProc);
    CREATESTRUCT how{};
    how.class_name = u"Zorvane dynamic DNS";
    how.title = kDdnsWindowTitle;
    const HWND window = create_window(how, &procedure);
    MSG message;
    while (get_message(message)) dispatch_message(message);
    destroy_window(window);
    return 0;
}

}  // namespace
}  // namespace zn

int platform::program_main(int, char**) { return zn::run(); }
