// zndelfile removes the folder of a viewer that has ended, and then itself. The viewer starts it
// with that folder as its only argument; it takes none but the one beside which it lies.
#include <fcntl.h>
#include <poll.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <climits>
#include <filesystem>
#include <string>

#include "programs/launcher/unpacked.h"

namespace {

std::string link_target(const std::string& path) {
    char target[PATH_MAX];
    const ssize_t length = readlink(path.c_str(), target, sizeof target);
    return length > 0 ? std::string(target, length) : "";
}

// Waits for one program that runs from the folder. False when there is none.
bool wait_for_one(const std::string& folder) {
    std::error_code failure;
    for (const auto& entry : std::filesystem::directory_iterator("/proc", failure)) {
        const std::string number = entry.path().filename();
        if (number.find_first_not_of("0123456789") != number.npos) continue;
        if (!link_target("/proc/" + number + "/exe").starts_with(folder + '/')) continue;
        const int process = syscall(SYS_pidfd_open, stoi(number), 0);
        if (process < 0) continue;
        pollfd end{process, POLLIN, 0};
        poll(&end, 1, -1);
        close(process);
        return true;
    }
    return false;
}

}  // namespace

int main(int argc, char** argv) {
    const std::string own = link_target("/proc/self/exe");
    const std::string folder = argc == 2 ? argv[1] : "";
    if (folder.substr(0, folder.rfind('/') + 1) != own.substr(0, own.rfind('/') + 1)) return 1;
    while (wait_for_one(folder)) {
    }
    if (!launcher::remove_unpack_folder(folder)) return 1;
    unlink(own.c_str());
    return 0;
}
