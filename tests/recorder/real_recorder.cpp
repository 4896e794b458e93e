#include "tests/recorder/real_recorder.h"

#include <fcntl.h>
#include <netinet/in.h>
#include <signal.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "common/files/fs.h"
#include "common/time/clocks.h"
#include "config/records/cameras.h"
#include "config/records/network.h"
#include "platform/disks/drives.h"
#include "platform/files/paths.h"
#include "platform/files/replace.h"
#include "platform/files/root.h"
#include "store/blockdb/core/space_watch.h"

namespace zntest {

using namespace zn;

// The test program's second process turns into the recorder. Arguments: the file for the recorder's
// output, then the recorder's own arguments.
static const Part kRecorder("real recorder", [](Channel&) {
    const std::vector<std::string>& arguments = part_arguments();
    const int output = open(arguments[0].c_str(), O_WRONLY | O_APPEND | O_CLOEXEC);
    dup2(output, STDOUT_FILENO);
    dup2(output, STDERR_FILENO);
    std::string program =
        std::filesystem::canonical("/proc/self/exe").replace_filename("znkrostdsvr");
    std::vector<char*> argv = {program.data()};
    for (size_t i = 1; i < arguments.size(); i++) {
        argv.push_back(const_cast<char*>(arguments[i].c_str()));
    }
    argv.push_back(nullptr);
    return execv(program.c_str(), argv.data());
});

// Replaces the backup console by a script that does nothing. The recorder and its consoles would
// start the real one, which outlives a recorder that is killed, and takes the jobs that a test
// wants to see. A test that needs the real one sees to it itself.
static void stand_in_for_backup_console(const std::string& program_folder) {
    const std::filesystem::path program = program_folder + "/zncsbak";
    std::filesystem::remove(program);  // a link to the real one
    std::ofstream(program) << "#!/bin/sh\n";
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
}

ReservedPort::ReservedPort() : socket_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    socklen_t size = sizeof address;
    if (bind(socket_, reinterpret_cast<sockaddr*>(&address), size) != 0) return;
    const int on = 1;
    setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    getsockname(socket_, reinterpret_cast<sockaddr*>(&address), &size);
    number_ = ntohs(address.sin_port);
}

ReservedPort::~ReservedPort() { close(socket_); }

void ReservedPort::Occupy() const { listen(socket_, 1); }

RealRecorder::RealRecorder(Options options)
    : root_(options.on_this_pc ? platform::root_folder() : folder_.path()) {
    const std::string program_folder = root_ + "/c/zorvane";
    // Deletes through the file layer, because that layer counts how full the drive is.
    if (options.on_this_pc) zn::fs_del_dir(u"D:\\ZNB", 1, 0);
    for (const char* old :
         {"/d/ZNB", "/c/zorvane/setup", "/c/zorvane/dbinfo.xml", "/c/zorvane/dbinfo.bak",
          "/c/zorvane/recorded", "/cameras", "/last-good"}) {
        std::filesystem::remove_all(root_ + old);
    }
    platform::make_folders(program_folder + "/setup");
    settings_.SetRepositoryInstanceName(platform::suite_path(program_folder + "/setup").c_str());

    const uint64_t limit = kSpaceLowMark + (uint64_t(options.room_mb) << 20);
    if (options.room_mb && options.on_this_pc) {
        platform::set_drive(
            {u'D', platform::DriveKind::kFixed, false, true, u"Recordings", root_ + "/d", limit});
    } else if (options.room_mb) {
        WriteFile("drives",
                  "D: fixed d label=Recordings format limit=" + std::to_string(limit) + "\n");
    }

    stand_in_for_backup_console(program_folder);
    Change<cfgSET_NETINFO>([&](cfgSET_NETINFO& network) { network.uPort = port(); });
    Change<cfgSET_CAMERA>([&](cfgSET_CAMERA& cameras) {
        for (int i = 0; i < cameras.items.size(); i++)
            cameras.items[i].bEnable = i < options.cameras;
    });
}

RealRecorder::~RealRecorder() { process_.reset(); }

std::u16string RealRecorder::storage() const { return platform::suite_path(root_ + "/d/ZNB"); }

void RealRecorder::WriteFile(const std::string& name, const std::string& text) const {
    platform::replace_file(root_ + '/' + name, text);
}

std::string RealRecorder::ReadFile(const std::string& name) const {
    std::stringstream text;
    text << std::ifstream(root_ + '/' + name).rdbuf();
    return text.str();
}

void RealRecorder::Launch(const std::vector<std::string>& arguments) {
    Kill();
    WriteFile("output", "");
    std::vector<std::string> all = {root_ + "/output"};
    all.insert(all.end(), arguments.begin(), arguments.end());
    process_ = std::make_unique<Process>("real recorder", all, root_);
}

bool RealRecorder::Start() {
    Launch();
    return WaitForOutput("The event log follows");
}

int RealRecorder::Stop() {
    if (pid() > 0) kill(pid(), SIGTERM);
    return Wait();
}

void RealRecorder::Kill() { process_.reset(); }

int RealRecorder::Wait() {
    if (!eventually([&] { return has_ended(); })) Kill();
    return process_ ? process_->wait() : -1;
}

bool RealRecorder::has_ended() const {
    siginfo_t news{};
    return pid() <= 0 || waitid(P_PID, pid(), &news, WEXITED | WNOHANG | WNOWAIT) != 0 ||
           news.si_pid != 0;
}

bool RealRecorder::WaitForOutput(const std::string& text) const {
    const auto is_there = [&] { return output().find(text) != std::string::npos; };
    return eventually([&] { return is_there() || has_ended(); }) && is_there();
}

}  // namespace zntest
