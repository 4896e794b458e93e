// znextviewer, the front of every package: a click on the package starts it. It unpacks the viewer
// into a folder of its own. Then its process becomes the viewer, which opens the package.
//
// If the recording cannot be shown, a message says why. If the desktop has no program that can show
// the message, it goes to a text file beside the package. Nothing else is written there.
#include <fcntl.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/wait.h>
#include <unistd.h>

#include <climits>
#include <numeric>

#include "platform/files/path_parts.h"
#include "platform/text/utf.h"
#include "programs/launcher/carried_files.h"
#include "programs/launcher/message.h"
#include "programs/launcher/unpacked.h"

extern char** environ;

namespace launcher {
namespace {

bool has_screen() {
    const char* const display = getenv("DISPLAY");
    return display && *display;
}

constexpr uint64_t kRoomToWork = 16 << 20;  // for what the viewer itself writes
constexpr char kRemover[] = "zndelfile.exe";
constexpr char kOffscreen[] = "QT_QPA_PLATFORM=offscreen";  // for tests, and PCs without a screen

int fail(const std::string& text) {
    tell(text);
    return 1;
}

// The environment of the viewer: its own libraries, a root folder of its own, and no settings of
// the desktop's Qt, which could ask for plug-ins that the package lacks.
class Environment {
 public:
    explicit Environment(const std::string& folder)
        : texts_{"LD_LIBRARY_PATH=" + folder, "ZORVANE_ROOT=" + folder + "/pc"} {
        const std::string zone = folder + "/localtime";  // the recording PC's time zone
        const bool has_zone = access(zone.c_str(), R_OK) == 0;
        if (has_zone) texts_.push_back("TZ=:" + zone);
        for (char** old = environ; *old; ++old) {
            const std::string text = *old;
            const bool ours = text.starts_with("LD_") || text.starts_with("ZORVANE_ROOT=") ||
                              (has_zone && text.starts_with("TZ="));
            if (!ours && (!text.starts_with("QT_") || text == kOffscreen)) texts_.push_back(text);
        }
    }
    void add(const std::string& text) { texts_.push_back(text); }
    std::vector<char*> pointers() {
        std::vector<char*> all;
        for (std::string& text : texts_) all.push_back(text.data());
        all.push_back(nullptr);
        return all;
    }

 private:
    std::vector<std::string> texts_;
};

// The library that the viewer needs and this PC lacks, such as "libEGL.so.1", or "" when none is
// missing. The dynamic loader says it without running the viewer. The libraries for pictures are
// named here because the viewer loads them only when it first draws.
std::string missing_library(const std::string& viewer, const std::string& folder) {
    Environment environment(folder);
    environment.add("LD_TRACE_LOADED_OBJECTS=1");
    environment.add("LD_PRELOAD=" + folder + "/libznpictures.so:" + folder +
                    "/platforms/libqxcb.so");
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0) return "";
    const pid_t loader = fork();
    if (loader == 0) {
        dup2(ends[1], 1);
        dup2(ends[1], 2);
        char* const arguments[] = {const_cast<char*>(viewer.c_str()), nullptr};
        execve(viewer.c_str(), arguments, environment.pointers().data());
        _exit(1);
    }
    close(ends[1]);
    std::string missing;
    char line[4096];
    FILE* const lines = fdopen(ends[0], "r");
    while (fgets(line, sizeof line, lines)) {
        // "libEGL.so.1 => not found", or
        // "VIEWER: /lib/x86_64-linux-gnu/libc.so.6: version `GLIBC_2.38' not found (…)"
        if (!strstr(line, "not found") || !missing.empty()) continue;
        std::string text = line;
        if (const size_t version = text.find(": version `"); version != text.npos) {
            text.resize(version);
            missing = platform::name_of(text);
        } else {
            const size_t begin = text.find_first_not_of(" \t");
            missing = text.substr(begin, text.find(' ', begin) - begin);
        }
    }
    fclose(lines);
    waitpid(loader, nullptr, 0);
    return missing;
}

// Moves the remover out of the folder that it will remove, and writes its new path into that
// folder.
bool place_remover(const std::string& folder) {
    const std::string inside = folder + '/' + kRemover;
    if (access(inside.c_str(), F_OK) != 0) return false;
    const std::string path = UniqueName(platform::folder_of(folder) + kRemover);
    // Unlike rename(), link() never replaces what somebody else has put there meanwhile.
    if (link(inside.c_str(), path.c_str()) != 0 || unlink(inside.c_str()) != 0) return false;
    const std::u16string text = platform::to_utf16(path);
    const uint32_t size = (text.size() + 1) * sizeof(char16_t);
    FILE* const file = fopen((folder + '/' + kRemoverFile).c_str(), "wxe");
    const bool written = file && fwrite(&size, sizeof size, 1, file) == 1 &&
                         fwrite(text.c_str(), size, 1, file) == 1;
    if (!file || fclose(file) != 0 || !written) {
        unlink(path.c_str());
        return false;
    }
    return true;
}

// Returns only when the viewer cannot be run.
void become(const std::string& viewer, const std::string& package, const std::string& folder) {
    Environment environment(folder);
    char* const arguments[] = {const_cast<char*>(viewer.c_str()),
                               const_cast<char*>(package.c_str()), nullptr};
    execve(viewer.c_str(), arguments, environment.pointers().data());
}

int run() {
    const char* const platform = getenv("QT_QPA_PLATFORM");
    const bool offscreen = platform && !strcmp(platform, "offscreen");
    if (!has_screen() && !offscreen) return fail("There is no screen to show the recording on.");

    char path[PATH_MAX];
    const ssize_t length = readlink("/proc/self/exe", path, sizeof path);
    const int package = open("/proc/self/exe", O_RDONLY | O_CLOEXEC);
    const auto files = package < 0 ? std::nullopt : find_carried_files(package);
    if (length <= 0 || !files) return fail("This file is not complete. Copy it again.");

    const uint64_t room =
        std::accumulate(files->begin(), files->end(), kRoomToWork,
                        [](uint64_t sum, const CarriedFile& file) { return sum + file.size; });
    remove_abandoned_folders();
    const std::string folder = make_unpack_folder(room);
    if (folder.empty()) {
        return fail("The recording needs " + std::to_string((room >> 20) + 1) +
                    " MB of free room in /tmp or in the home folder.");
    }
    const auto give_up = [&](const std::string& text) {
        remove_unpack_folder(folder);
        return fail(text);
    };
    if (!unpack(package, *files, folder))
        return give_up("The viewer could not be unpacked. The drive may be full.");
    const std::string viewer = folder + '/' + files->front().name;
    const std::string missing = missing_library(viewer, folder);
    if (!missing.empty()) {
        return give_up("This PC lacks " + missing +
                       ". The recording needs Debian " DEBIAN_RELEASE " or later, with a desktop.");
    }
    if (!place_remover(folder)) return give_up("The viewer could not be prepared.");
    become(viewer, std::string(path, length), folder);
    return give_up("The viewer could not be started.");
}

}  // namespace
}  // namespace launcher

int main() { return launcher::run(); }
