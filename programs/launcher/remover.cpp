// zndelfile removes the folder of a viewer that has ended, and then itself. The viewer starts it
// with that folder as its only argument; it refuses a folder that does not lie beside it.
#include <dirent.h>
#include <poll.h>
#include <stdlib.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <climits>
#include <string>

#include "platform/files/path_parts.h"
#include "programs/launcher/unpacked.h"

namespace {

std::string link_target(const std::string& path) {
    char target[PATH_MAX];
    const ssize_t length = readlink(path.c_str(), target, sizeof target);
    return length > 0 ? std::string(target, length) : "";
}

// Waits for the end of one program that runs from the folder. False when there is none.
bool wait_for_one(const std::string& folder) {
    DIR* const processes = opendir("/proc");
    bool found = false;
    for (const dirent* entry; !found && processes && (entry = readdir(processes));) {
        const int number = atoi(entry->d_name);
        if (number <= 0 || !link_target("/proc/" + std::string(entry->d_name) + "/exe")
                                .starts_with(folder + '/')) {
            continue;
        }
        const int process = syscall(SYS_pidfd_open, number, 0);
        if (process < 0) continue;
        pollfd end{process, POLLIN, 0};
        poll(&end, 1, -1);
        close(process);
        found = true;
    }
    if (processes) closedir(processes);
    return found;
}

}  // namespace

int main(int argc, char** argv) {
    const std::string own = link_target("/proc/self/exe");
    const std::string folder = argc == 2 ? argv[1] : "";
    if (platform::folder_of(folder) != platform::folder_of(own)) return 1;
    while (wait_for_one(folder)) {
    }
    if (!launcher::remove_unpack_folder(folder)) return 1;
    unlink(own.c_str());
    return 0;
}
