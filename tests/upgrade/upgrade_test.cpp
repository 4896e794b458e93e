// A recorder that records, its upgrade agent, and somebody who sends new versions.
#include <arpa/inet.h>
#include <fcntl.h>
#include <gmock/gmock.h>
#include <signal.h>
#include <stdlib.h>
#include <sys/socket.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <thread>

#include "common/archives/archive.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/text/utf.h"
#include "tests/recorder/real_recorder.h"
#include "upgrade/packets/packets.h"

namespace zn {
namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;
using zntest::eventually;

std::string contents(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

std::string built(const std::string& program) {
    return fs::canonical("/proc/self/exe").replace_filename(program);
}

const zntest::Part agent_program("agent", [](zntest::Channel&) {
    const std::string& root = platform::root_folder();
    constexpr int kAppend = O_WRONLY | O_APPEND | O_CLOEXEC;
    dup2(open((root + "/agent").c_str(), kAppend), STDERR_FILENO);
    // Recorders that the agent starts write to this file, as the first recorder does.
    dup2(open((root + "/output").c_str(), kAppend), STDOUT_FILENO);
    const std::string program = built("znupagent");
    return execl(program.c_str(), program.c_str(), nullptr);
});

// The beginning of the installer in this test's packages. MakePackage adds its end, such as
// kSucceeds.
constexpr char kInstaller[] = R"(#!/bin/sh
to=$ZORVANE_ROOT/c/zorvane
note() {
    { printf '\001\000\000\000'; printf %s "$2" | iconv -t UTF-16LE; printf '\000\000'; } \
        >"$ZORVANE_ROOT/registry/80000002/SOFTWARE/ZORVANE/=$1"
}
printf Error >"$to/installerror.txt"
cp "$(dirname "$0")/recorder" "$to/new" && chmod 700 "$to/new" && mv -f "$to/new" "$to/znkrostdsvr"
echo installing >>"$ZORVANE_ROOT/steps"
)";
constexpr char kSucceeds[] = R"(note OEM TQM; note VERSION 2.0.0.0; note BUILDNUMBER 1
printf Success >"$to/installerror.txt"
)";

class Upgrade : public testing::Test {
 protected:
    void SetUp() override {
        ASSERT_TRUE(recorder_.Start()) << recorder_.output();
        const std::string key = MakePackage("first", "", "") ? SignerOf("first") : "";
        ASSERT_EQ(key.size(), 64u);
        std::string keys = recorder_.ReadFile("keys");
        recorder_.WriteFile(
            "keys", std::regex_replace(keys, std::regex("\nsigner[^\n]*"), "\nsigner " + key));
        // Without a port in this file, the system chooses one.
        recorder_.WriteFile("c/zorvane/DoduzidEdedoPort.xml", "<proj/>");
        ASSERT_TRUE(StartAgent());
    }

    // Kills recorders that the agent has started, because they are no children of this process.
    ~Upgrade() override {
        agent_.reset();
        for (const auto& process : fs::directory_iterator("/proc")) {
            const std::string settings = contents(process.path() / "environ");
            if (settings.find("ZORVANE_ROOT=" + recorder_.root() + '\0') == settings.npos) continue;
            const pid_t pid = atoi(process.path().filename().c_str());
            if (pid != recorder_.pid()) kill(pid, SIGKILL);
        }
    }

    bool StartAgent() {
        agent_.reset();
        recorder_.WriteFile("agent", "");
        agent_ = std::make_unique<zntest::Process>("agent", std::vector<std::string>{},
                                                   recorder_.root());
        return eventually([&] { return AgentPort() != 0; });
    }
    // The last port that the agent has printed.
    int AgentPort() const {
        const std::string told = recorder_.ReadFile("agent");
        const size_t found = told.rfind("on port ");
        return found == told.npos ? 0 : atoi(told.c_str() + found + 8);
    }

    // Makes a package that is not signed.
    bool MakePackage(const std::string& name, const std::string& installer_end,
                     const std::string& recorder, const char* number = "2.0.0.0.1") {
        const std::string folder = work_.path() + '/' + name;
        fs::create_directory(folder);
        std::ofstream(folder + "/SetupInfo.txt") << "TQM\n" << number << '\n';
        std::ofstream(folder + "/setup.exe") << kInstaller << installer_end;
        std::ofstream(folder + "/recorder") << "#!/bin/sh\n" << recorder;
        return ZipComprs().Compress(platform::suite_path(folder + ".zip").c_str(),
                                    platform::suite_path(folder).c_str()) == 0;
    }
    std::string SignerOf(const std::string& name) {
        const std::string command =
            "cd '" + work_.path() +
            "' && { test -f maker || openssl genpkey -algorithm ed25519 -out maker; } && "
            "'" SOURCE_FOLDER "/tools/sign' maker " +
            "'" + name + "'.zip >key";
        return system(command.c_str()) == 0 ? contents(work_.path() + "/key").substr(7, 64) : "";
    }

    // Sends a package to the agent, and returns its result. -1 when the connection ends first.
    int Send(const std::string& name) {
        const std::string file = contents(work_.path() + '/' + name + ".zip");
        std::vector<uint8_t> body = package_head(platform::to_utf16(name), file.size());
        body.insert(body.end(), file.begin(), file.end());
        const UptpPacket packet = uptp_packet(kUptpPackage, 0, body);
        const int sock = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        const sockaddr_in agent{AF_INET, htons(AgentPort()), {htonl(INADDR_LOOPBACK)}, {}};
        connect(sock, reinterpret_cast<const sockaddr*>(&agent), sizeof agent);
        send(sock, packet->data(), packet->size(), MSG_NOSIGNAL);
        PK_HDR answer{};
        const bool heard = recv(sock, &answer, sizeof answer, MSG_WAITALL) == sizeof answer;
        close(sock);
        return heard && answer.code == kUptpInstallResult ? answer.result : -1;
    }

    int Starts() const {
        const std::string output = recorder_.output();
        const std::regex word("The event log follows");
        return std::distance(std::sregex_iterator(output.begin(), output.end(), word), {});
    }
    std::string steps() const { return recorder_.ReadFile("steps"); }
    // What the recorder's owner finds in the event log.
    std::string events() const {
        std::string text;
        for (const auto& day : fs::directory_iterator(recorder_.root() + "/c/Log")) {
            text += contents(day.path());
        }
        std::erase(text, '\0');  // of UTF-16
        return text;
    }

    // A working recorder for packages: it notes its start, and then becomes the built one.
    const std::string run_ =
        "echo runs >>\"$ZORVANE_ROOT/steps\"\nexec '" + built("znkrostdsvr") + "' \"$@\"\n";
    const zntest::TempFolder work_;
    zntest::RealRecorder recorder_;
    std::unique_ptr<zntest::Process> agent_;
};

TEST_F(Upgrade, BringsTheNewVersionToTheSameProcess) {
    // Nothing runs that its maker has not signed.
    ASSERT_TRUE(MakePackage("good", kSucceeds, run_));
    EXPECT_EQ(Send("good"), int(kUptpFailed));
    EXPECT_EQ(steps(), "");
    EXPECT_EQ(Starts(), 1);

    const pid_t process = recorder_.pid();
    ASSERT_NE(SignerOf("good"), "");
    EXPECT_EQ(Send("good"), int(kUptpInstalled)) << recorder_.ReadFile("agent");
    EXPECT_EQ(steps(), "installing\nruns\n");
    EXPECT_TRUE(eventually([&] { return Starts() == 2; }));
    EXPECT_EQ(recorder_.pid(), process);
    EXPECT_FALSE(fs::exists(recorder_.root() + "/c/zorvane.before"));
    // The agent itself comes back, too.
    EXPECT_TRUE(eventually([&] {
        const std::string told = recorder_.ReadFile("agent");
        return told.find("on port ") != told.rfind("on port ");
    }));
    // The same package again is refused. Otherwise anybody who has a copy could stop the recording
    // at will.
    EXPECT_EQ(Send("good"), int(kUptpFailed));
    EXPECT_EQ(steps(), "installing\nruns\n");
    EXPECT_EQ(Starts(), 2);
    EXPECT_EQ(recorder_.Stop(), 0);
}

TEST_F(Upgrade, GoesBackToTheVersionThatWorks) {
    const std::string program = recorder_.root() + "/c/zorvane/znkrostdsvr";
    ASSERT_TRUE(MakePackage("fails", "exit 1\n", run_));
    ASSERT_NE(SignerOf("fails"), "");
    EXPECT_EQ(Send("fails"), int(kUptpFailed));
    EXPECT_TRUE(eventually([&] { return Starts() == 2; }));
    EXPECT_EQ(steps(), "installing\n");
    EXPECT_TRUE(fs::is_symlink(program));
    EXPECT_THAT(events(), HasSubstr("The installer has failed."));
    // A package that has failed is not tried again, even when a new agent gets it with another name
    // and version number.
    ASSERT_TRUE(StartAgent());
    ASSERT_TRUE(MakePackage("fails too", "exit 1\n", run_, "2.0.0.0.2"));
    ASSERT_NE(SignerOf("fails too"), "");
    EXPECT_EQ(Send("fails too"), int(kUptpFailed));
    EXPECT_EQ(steps(), "installing\n");

    // The agent is killed while its installer works. The next agent puts the old version back.
    ASSERT_TRUE(MakePackage("hangs", "exec sleep 1000\n", run_));
    ASSERT_NE(SignerOf("hangs"), "");
    std::thread sender([&] { EXPECT_EQ(Send("hangs"), -1); });
    EXPECT_TRUE(eventually([&] { return steps() == "installing\ninstalling\n"; }));
    agent_->kill();
    sender.join();
    ASSERT_TRUE(StartAgent());
    EXPECT_TRUE(eventually([&] { return !fs::exists(recorder_.root() + "/c/zorvane.before"); }));
    EXPECT_TRUE(fs::is_symlink(program));
    EXPECT_TRUE(eventually([&] { return events().find("is back.") != std::string::npos; }));

    // None of these versions works, so the old one must start again each time. Each round waits for
    // that start, because the agent accepts any version as long as nothing records. Only the old
    // version's output is read, so only its starts are counted.
    for (const auto& [name, recorder] :
         {std::pair("dead", std::string("exit 1\n")),
          {"short-lived", "exec timeout 5 '" + built("znkrostdsvr") + "' \"$@\" >/dev/null 2>&1\n"},
          {"stuck", "exec sleep 1000\n"}}) {
        ASSERT_TRUE(MakePackage(name, kSucceeds, recorder));
        ASSERT_NE(SignerOf(name), "");
        const int starts = Starts();
        EXPECT_EQ(Send(name), int(kUptpFailed)) << recorder_.ReadFile("agent");
        EXPECT_TRUE(fs::is_symlink(program)) << name;
        EXPECT_TRUE(eventually([&] { return Starts() > starts; })) << name;
        EXPECT_THAT(events(), HasSubstr("The new version does not record.")) << name;
    }
}

TEST_F(Upgrade, HasAVersionProveItselfAlsoWhenTheRecorderHasJustDied) {
    ASSERT_TRUE(MakePackage("dead", kSucceeds, "exit 1\n"));
    ASSERT_NE(SignerOf("dead"), "");
    recorder_.Kill();
    std::thread sender([&] { EXPECT_EQ(Send("dead"), int(kUptpFailed)); });
    recorder_.Launch();  // as its service does in a moment
    sender.join();
    EXPECT_EQ(steps(), "installing\n");
    EXPECT_TRUE(fs::is_symlink(recorder_.root() + "/c/zorvane/znkrostdsvr"));
}

}  // namespace
}  // namespace zn
