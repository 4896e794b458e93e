#include "platform/programs/starting/command.h"

#include <errno.h>
#include <linux/close_range.h>
#include <signal.h>
#include <unistd.h>

#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"

namespace platform {
namespace {

std::vector<std::string> words(std::u16string_view path,
                               const std::vector<std::u16string>& arguments) {
    std::vector<std::string> texts{find_path(path)};
    for (const std::u16string& argument : arguments) texts.push_back(to_utf8(argument));
    return texts;
}

// Passes our root on as a full path. A relative one would lead elsewhere, because the new program
// starts in another folder.
std::vector<std::string> environment() {
    constexpr std::string_view kRoot = "ZORVANE_ROOT=";
    std::vector<std::string> settings{std::string(kRoot) + root_folder()};
    for (char** setting = environ; *setting; ++setting) {
        if (!std::string_view(*setting).starts_with(kRoot)) settings.emplace_back(*setting);
    }
    return settings;
}

std::vector<char*> pointers(std::vector<std::string>& texts) {
    std::vector<char*> list;
    for (std::string& text : texts) list.push_back(text.data());
    list.push_back(nullptr);
    return list;
}

}  // namespace

Command::Command(std::u16string_view path, const std::vector<std::u16string>& arguments)
    : folder_(find_path(kProgramFolder)),
      texts_(words(path, arguments)),
      settings_(environment()),
      argv_(pointers(texts_)),
      envp_(pointers(settings_)) {}

int Command::execute() const {
    // The new program gets only the standard files: a port that a library has left open here would
    // stay taken as long as that program runs. It also gets SIGPIPE back, which the suite's
    // programs ignore, because the shell's pipes rely on it.
    close_range(3, ~0u, CLOSE_RANGE_CLOEXEC);
    signal(SIGPIPE, SIG_DFL);
    if (chdir(folder_.c_str()) == 0) execve(argv_[0], argv_.data(), envp_.data());
    return errno;
}

}  // namespace platform
