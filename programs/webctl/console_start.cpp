#include "programs/webctl/console_start.h"

#include <errno.h>

#include "platform/programs/starting/child.h"
#include "platform/text/utf.h"
#include "platform/windows/message.h"

namespace zn {
namespace {

using Clock = std::chrono::steady_clock;

constexpr std::chrono::seconds kPatience(30);
constexpr std::chrono::milliseconds kBetweenLooks(50);
constexpr char16_t kNoWindow[] = u"The watch console has not opened its window.";

const char16_t* start_error_text(int error) {
    switch (error) {
        case ENOENT:
            return u"The specified file was not found.";
        case ENOTDIR:
            return u"The specified path was not found.";
        case EACCES:
            return u"The operating system denied access to the specified file.";
        case ENOMEM:
            return u"There was not enough memory to complete the operation.";
        case ENOEXEC:
            return u"The program file is damaged.";
    }
    return u"The operating system is out of memory or resources.";
}

}  // namespace

bool is_console_open() { return platform::find_window(nullptr, kConsoleName); }

const char16_t* start_console(const std::u16string& program, const RecorderAddress& recorder,
                              const std::function<bool()>& is_stopped) {
    // Sends the login to the console's standard input, because every user of the PC can read a
    // command line.
    const std::string line = platform::to_utf8(write_recorder_line(recorder)) + '\n';
    platform::ChildProgram console;
    const int error = console.start(program, {u"-"}, line, platform::ChildProgram::Life::kOfItsOwn);
    if (error) return start_error_text(error);

    const auto limit = Clock::now() + kPatience;
    while (!is_stopped()) {
        if (const auto window = platform::find_window(nullptr, kConsoleName)) {
            // Returns when the console handles its messages. By then its window can be seen.
            platform::send_message(window, platform::register_message(platform::kToFrontMessage), 0,
                                   0);
            return nullptr;
        }
        const std::optional<int> code = console.wait(kBetweenLooks);
        if (code) return *code == 0 ? nullptr : kNoWindow;
        if (Clock::now() >= limit) return kNoWindow;
    }
    return nullptr;
}

}  // namespace zn
