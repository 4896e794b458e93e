// znkrostdwebwch, the web watch console.
#include <unistd.h>

#include <cstdio>
#include <iostream>
#include <string_view>

#include "app/common/application/crash_handler.h"
#include "app/common/application/win_app_cmn.h"
#include "app/console/live/ddns_client.h"
#include "config/setup_manager.h"
#include "net/ddns/program.h"
#include "platform/desktop/host/screen.h"
#include "platform/files/root.h"
#include "platform/programs/program.h"
#include "platform/text/utf.h"
#include "programs/webwatch/frame.h"

namespace zn {
namespace {

constexpr char kUsage[] = R"(Usage: znkrostdwebwch LINE
Shows the live cameras of one recorder.
  LINE   -a:"address" -p:"port" -i:"user" -w:"password", all as one argument;
         a quote inside a value is doubled
  -      reads that line from the standard input, where no other user sees it
)";

class WebWchApp : public WinAppCmn {
 public:
    explicit WebWchApp(RecorderAddress recorder)
        : WinAppCmn(1, kFamilyKro, kOemKro, kProjectStandard, kEditionNone, kAppWebWatch),
          recorder_(std::move(recorder)) {}

    bool InitInstance() override {
        if (!WinAppCmn::InitInstance()) return false;
        SetupManager::SetRepositoryName((std::u16string(kProgramFolder) + u"\\setup").c_str());
        if (!OpenFrame(new WebWchFrame(recorder_), kShowMaximized)) return false;
        start_ddns_client();
        PostInitInstance();
        return true;
    }

    int ExitInstance() override {
        ddns_end_started();
        return WinAppCmn::ExitInstance();
    }

 private:
    const RecorderAddress recorder_;
};

// Always reads from the start of the input, because a new version that takes this program's place
// reads the line, too.
std::string first_input_line() {
    lseek(STDIN_FILENO, 0, SEEK_SET);
    std::string line;
    std::getline(std::cin, line);
    return line;
}

}  // namespace
}  // namespace zn

int platform::program_main(int argc, char** argv) {
    const std::string_view argument = argc > 1 ? argv[1] : "";
    if (argc > 2 || argument == "--help") {
        fputs(zn::kUsage, argc > 2 ? stderr : stdout);
        return argc > 2 ? 2 : 0;
    }
    if (!platform::find_screen()) return 1;
    const std::string line = argument == "-" ? zn::first_input_line() : std::string(argument);
    const zn::ZnCrashHandler crashes(1);
    return zn::WebWchApp(zn::read_recorder_line(to_utf16(line))).Main(1, argv);
}
