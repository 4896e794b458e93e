#include "tests/framework/consoles.h"

#include <signal.h>

#include <fstream>

#include "app/common/programs/programs.h"
#include "platform/files/root.h"
#include "platform/windows/message.h"
#include "tests/recorder/real_recorder.h"

namespace zntest {
namespace {

std::string events_path() { return platform::root_folder() + "/events"; }

}  // namespace

std::string read_file(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

void write_file(const std::string& path, const std::string& text) { std::ofstream(path) << text; }

std::string in_program_folder(const std::string& name) {
    return platform::root_folder() + "/c/zorvane/" + name;
}

void Console::order(Order order, zn::ZnApp other) {
    const uint32_t id = zn::GetZnAppId(application_);
    ASSERT_TRUE(eventually([&] { return zn::IsExecZnApp(id, 1); }));
    platform::post_message(zn::GetZnAppFrameWnd(id), kMsgOrder, order, other);
}

void Console::terminate() const {
    ASSERT_GT(pid(), 0);
    kill(pid(), SIGTERM);
}

Consoles::Consoles() {
    SetZnAppId(zn::kFamilyKro, zn::kOemKro, zn::kProjectStandard, zn::kEditionNone, zn::kAppEmap);
    write_file(events_path(), "");
}

testing::AssertionResult Consoles::hear(const std::string& line) {
    size_t at = 0;
    if (!eventually([&] {
            return (at = read_file(events_path()).find(line + '\n', heard_)) != line.npos;
        })) {
        return testing::AssertionFailure() << "not in\n" << read_file(events_path());
    }
    heard_ = at + line.size();
    return testing::AssertionSuccess();
}

int Consoles::times_told(const std::string& line) {
    std::ifstream events(events_path());
    int times = 0;
    for (std::string told; std::getline(events, told);) times += told == line;
    return times;
}

}  // namespace zntest
