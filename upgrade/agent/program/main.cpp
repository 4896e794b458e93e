// znupagent, which takes new versions for this PC over the network.
#include <stdio.h>

#include <algorithm>
#include <string_view>

#include "common/sync/objects.h"
#include "platform/desktop/host/host.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/programs/program.h"
#include "platform/programs/stop_signals.h"
#include "platform/shell/boot_service.h"
#include "platform/text/utf.h"
#include "platform/windows/message.h"
#include "services/identity/app_id.h"
#include "upgrade/agent/program/window/agent_app.h"
#include "upgrade/agent/upgrade_agent.h"

namespace zn {
namespace {

constexpr char kUsage[] = R"(Usage: znupagent [--at-boot=on|off]
Takes new versions for the PC in $ZORVANE_ROOT over the network, and installs them when they are
signed by the maker whom the line "signer" of the file "keys" names.
  --at-boot=on   start with the PC from now on, before anybody logs in; "off" ends that
)";

// The face of an agent without a screen, where nobody can be asked.
class Terminal : public AgentFace {
 public:
    const char16_t* Title() const override { return u"without a screen"; }
    std::u16string ChoosePackage() override {
        Tell(u"An upgrade from a file needs a screen on which it can be chosen.");
        return u"";
    }
    void Tell(const char16_t* text) override {
        fprintf(stderr, "%s\n", platform::to_utf8(text).c_str());
    }
    void ShowUpgrading(bool) override {}
};

bool become_only_agent() {
    const Handle mark = mtx_create(GetZnAppId(GetZnAppId()));
    return mark && evt_timewait(mark, 0);
}

int change_start(std::string_view value) {
    const std::string program = platform::native_path(platform::kProgramFolder) + "/znupagent";
    const std::string failure =
        platform::set_boot_service({"zorvane-upgrade", "Zorvane upgrade agent", {program}}, value);
    if (!failure.empty()) fprintf(stderr, "%s\n", failure.c_str());
    return failure.empty() ? 0 : 1;
}

int wait_at_terminal() {
    Terminal terminal;
    UpgradeAgent agent(terminal);
    const platform::StopSignals signals(agent.window(), platform::WM_CLOSE);
    const std::u16string failure = agent.Start();
    if (!failure.empty()) {
        terminal.Tell(failure.c_str());
        return 1;
    }
    platform::MSG message;
    while (platform::get_message(message)) platform::dispatch_message(message);
    return 0;
}

int run(char** argv) {
    const bool with_window = platform::desktop::is_watched();
    if (!with_window) platform::StopSignals::Catch();
    AgentApp app;  // gives the program its identity, even without a window
    if (!become_only_agent()) return 0;
    return with_window ? app.Main(1, argv) : wait_at_terminal();
}

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) {
    if (argc == 1) return zn::run(argv);
    const std::string_view argument = argv[1];
    if (argument == "--at-boot" || argument == "--at-boot=on" || argument == "--at-boot=off")
        return zn::change_start(argument.substr(std::min(argument.size(), sizeof "--at-boot")));
    fputs(zn::kUsage, argument == "--help" ? stdout : stderr);
    return argument == "--help" ? 0 : 2;
}
