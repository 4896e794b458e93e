#include "upgrade/agent/upgrade_agent.h"

#include <stdio.h>
#include <sys/stat.h>

#include <utility>

#include "common/ciphers/shared_keys.h"
#include "common/ciphers/signature.h"
#include "common/files/fs.h"
#include "common/ids/version_text.h"
#include "common/log/log_folder.h"
#include "common/time/clocks.h"
#include "common/time/utime.h"
#include "platform/files/paths.h"
#include "platform/files/root.h"
#include "platform/machine/folders.h"
#include "platform/programs/versions/successor.h"
#include "platform/text/utf.h"
#include "platform/windows/message.h"
#include "upgrade/agent/installation/failures.h"
#include "upgrade/agent/installation/system_version.h"
#include "upgrade/agent/port_file.h"
#include "upgrade/messages/window_messages.h"
#include "upgrade/package/uptp_package.h"

namespace zn {
namespace {

using namespace platform;

constexpr char16_t kWindowClass[] = u"Zorvane upgrade agent";
// Lines of "SetupInfo.txt" that a package from the network needs: OEM and version.
constexpr int kLinesOfNetwork = 2;
constexpr uint32_t kGoodbyeTimer = 1, kGoodbye = 10'000;  // ms for a client to take its result
constexpr uint32_t kPortTimer = 2, kBetweenTries = 10'000;

constexpr char16_t kNoSigner[] =
    u"A package was refused: the line \"signer\" of the file \"keys\" holds no public key.";

enum Message : uint32_t { kReady = WM_USER + 1, kRefused, kReplaced, kEnded };

std::u16string unpack_folder() { return temp_folder() + u"\\upgrade"; }

// Makes the installer executable, because many zip programs don't store that right.
void make_runnable(const std::u16string& folder) {
    chmod(find_path(folder + u"\\setup.exe").c_str(), 0700);
}

}  // namespace

UpgradeAgent::UpgradeAgent(AgentFace& face) : face_(face) {
    const WindowProc procedure{
        [](void* self, HWND window, uint32_t message, Param wParam, Param lParam) {
            return static_cast<UpgradeAgent*>(self)->OnMessage(window, message, wParam, lParam);
        },
        this};
    register_class(kWindowClass, 0, kDefaultProc);
    window_ =
        create_window({kWindowClass, face_.Title(), 0, 0, {}, nullptr, 0, nullptr}, &procedure);
}

UpgradeAgent::~UpgradeAgent() {
    worker_.Stop();
    destroy_window(window_);
}

std::u16string UpgradeAgent::Start() {
    worker_.Post([this] {
        const std::u16string told = Installation::FinishInterrupted(worker_);
        if (!told.empty()) Log(kLogCritical, told);
        post_message(window_, kReady, 0, 0);
    });
    server_.takes_packages = [this] { return TakesPackages(); };
    server_.on_unwritten = [this] {
        LogRefusal(u"A package was refused: it cannot be written to drive C:. Is that full?");
    };
    if (server_.StartUp(window_) != 0) return u"The upgrade agent cannot start.";
    // Deletes packages that are left because the agent was killed. An agent that isn't killed
    // deletes each package as soon as it has checked or refused it.
    const std::u16string folder = std::u16string(kProgramFolder) + u"\\Downloaded";
    fs_del_dir(folder.c_str(), 1, 0);
    server_.SetSavePath(folder);
    port_ = read_agent_port();
    Listen();
    if (server_.GetPort() == 0) {
        Log(kLogCritical, format(u"Port %d cannot be opened: until it is free, nobody can send a "
                                 u"version.",
                                 port_));
        start_timer(window_, kPortTimer, kBetweenTries);
    }
    return u"";
}

void UpgradeAgent::Listen() {
    if (server_.GetPort() == 0 && server_.ChangePort(port_) != 0) return;
    stop_timer(window_, kPortTimer);
    Log(kLogNormal, format(u"Waiting for new versions on port %d", server_.GetPort()));
}

bool UpgradeAgent::ChangePort(uint16_t port) {
    if (server_.ChangePort(port) != 0) {
        Log(kLogCritical, format(u"Port %d cannot be opened: it stays %d.", port, port_));
        return false;
    }
    port_ = port;
    if (!write_agent_port(port)) {
        Log(kLogCritical, format(u"Port %d holds only until the agent's next start.", port));
    }
    return true;
}

void UpgradeAgent::Log(LogLevel level, const std::u16string& text) {
    fprintf(stderr, "%s\n", to_utf8(text).c_str());
    const std::u16string folder = event_log_folder();
    if (folder.empty()) return;
    log_.SetDir(folder.c_str());
    log_.out(level, kLogSystem, u"[Remote Upgrader] %s", text);
}

Param UpgradeAgent::OnMessage(HWND window, uint32_t message, Param wParam, Param lParam) {
    if (message == WM_ZNUPGREMOTE_VERSION) {
        const SystemVersion system = read_system_version();
        const std::vector<uint8_t> block = version_block(system.oem, system.model, system.version);
        server_.SetVersion(block.data(), block.size());
    } else if (message == WM_ZNUPGREMOTE_COMPLETED) {
        OnPackage(ipkey(wParam, lParam));
    } else if (message == WM_ZNUPGREMOTE_DISCONNECTED) {
        if (has_installed_ && client_ == ipkey(wParam, lParam)) ComeBack();
    } else if (message == g_uUpdateUpAgentPortMsg) {
        ChangePort(wParam);
    } else if (message == g_uUpgradeMsg) {
        OnLocalUpgrade();
    } else if (message == g_uStartUpgradeMsg) {
        OnAccepted();
    } else if (message == kReady) {
        installing_ = false;
    } else if (message == kReplaced) {
        face_.ShowUpgrading(false);
    } else if (message == kRefused || message == kEnded) {
        OnEnd(wParam);
    } else if (message == g_uMakeWayMsg) {
        if (!installing_) ComeBack();  // somebody else installs
    } else if (message == WM_TIMER) {
        wParam == kPortTimer ? Listen() : ComeBack();
    } else if (message == WM_CLOSE) {
        post_quit_message(0);
    } else {
        return kDefaultProc(window, message, wParam, lParam);
    }
    return 0;
}

// --- Over the network ---------------------------------------------------------------------------

void UpgradeAgent::OnPackage(const ipkey& client) {
    if (has_installed_) {
        fs_del_file(server_.GetPkgPath().c_str());
        UptpPstMsg(&server_, kUptpInstallFailed, client.address(), client.port());
        return;
    }
    client_ = client;
    worker_.Post([this] {
        const std::u16string path = server_.GetPkgPath(), why_not = CheckPackage(path);
        fs_del_file(path.c_str());  // otherwise strangers could fill the drive
        if (!why_not.empty()) {
            fs_del_dir(unpack_folder().c_str());
            LogRefusal(why_not);
        }
        post_message(window_, why_not.empty() ? uint32_t{g_uStartUpgradeMsg} : kRefused, 0, 0);
    });
}

// Logs each reason at most once a minute, because strangers may send bad packages as often as they
// like. A different reason is logged at once, for an owner who has just mended the first.
// Strangers can't cause ever new reasons: those that name a version come only from packages that
// the maker has signed.
void UpgradeAgent::LogRefusal(const std::u16string& why) {
    const CsGuard guard(refusals_lock_);
    const int64_t now = hqtime_now_ms();
    int64_t& next = next_refusal_told_[why];
    if (now < next) return;
    next = now + kMinute;
    Log(kLogCritical, why);
}

// Refuses packages before they are read when the PC knows no signer: none could pass the check.
bool UpgradeAgent::TakesPackages() {
    if (read_signer()) return true;
    LogRefusal(kNoSigner);
    return false;
}

// Returns "", or why the package is refused. Only packages that the maker has signed are taken,
// because otherwise anybody who can reach the port could have any program run here.
std::u16string UpgradeAgent::CheckPackage(const std::u16string& path) {
    const std::optional<Key256> signer = read_signer();
    if (!signer) return kNoSigner;
    if (!is_signed(path, *signer)) return u"A package was refused: its maker has not signed it.";
    const std::u16string folder = unpack_folder();
    if (!unpack_package(path, folder)) return u"A package was refused: it cannot be unpacked.";
    const SetupInfo info = read_setup_info(folder);
    if (info.good_lines < kLinesOfNetwork)
        return u"A package was refused: it does not say which version it is.";
    if (std::u16string why_not = CheckVersion(info.version); !why_not.empty()) return why_not;
    const std::u16string content = content_of_package(folder);
    if (content.empty()) return u"A package was refused: it cannot be read.";
    if (has_failed_here(content))
        return format(
            u"Version %s was refused: within the last day it has failed here, or was "
            u"interrupted.",
            info.version);
    make_runnable(folder);
    package_ = {folder, info.oem, info.version, content};
    return u"";
}

// Refuses versions that are not newer. Anybody who has a copy of a signed package may send it, and
// each installation stops the recording for some seconds.
std::u16string UpgradeAgent::CheckVersion(const std::u16string& version) const {
    const std::u16string installed = read_system_version().version;
    const int order = compare_versions(version, installed);
    if (order == 0) return format(u"Version %s was refused: it is installed already.", version);
    if (order < 0) return format(u"Version %s was refused: %s is installed.", version, installed);
    return u"";
}

// --- At the PC itself ---------------------------------------------------------------------------

// While the owner chooses a file, packages from the network are still taken.
void UpgradeAgent::OnLocalUpgrade() {
    if (asks_) return face_.Tell(u"The window that asks for the file is open already.");
    asks_ = true;
    const std::u16string path = face_.ChoosePackage();
    asks_ = false;
    if (path.empty()) return;
    if (has_installed_ || !server_.BeginUpgrade())
        return face_.Tell(u"A new version is being installed already.");
    const char16_t* const why_not = LoadLocalPackage(path);
    if (!why_not) return void(post_message(window_, g_uStartUpgradeMsg, 0, 0));
    server_.EndUpgrade();
    face_.Tell(why_not);
}

const char16_t* UpgradeAgent::LoadLocalPackage(const std::u16string& path) {
    const SystemVersion system = read_system_version();
    UptpPackage package;
    if (package.LoadPackage(path, unpack_folder()) != 0) return u"Invalid ZIP file.";
    if (package.CmprOEM(system.oem) != 0) return u"This package is for recorders of another make.";
    if (package.CmprVersion(system.version) >= 0)
        return u"This package is not newer than what is installed.";
    make_runnable(unpack_folder());
    package_ = {unpack_folder(), package.GetOEM(), package.GetVer(),
                content_of_package(unpack_folder())};
    return nullptr;
}

// --- Both ---------------------------------------------------------------------------------------

// Other programs may send this message, too: without a package there is nothing to do.
void UpgradeAgent::OnAccepted() {
    if (!package_ || has_installed_) return;
    face_.ShowUpgrading(true);
    installing_ = true;
    worker_.Post([this, package = *std::exchange(package_, {})] {
        Installation installation(package, worker_);
        const bool installed = installation.Run([this] { post_message(window_, kReplaced, 0, 0); });
        failure_ = installation.failure();
        if (!installed) Log(kLogCritical, failure_);
        Log(kLogCritical, format(u"Upgrade is %s. (ver %s)", installed ? u"succeeded" : u"failed",
                                 package.version));
        fs_del_dir(package.folder.c_str());
        post_message(window_, kEnded, installed, 0);
    });
}

void UpgradeAgent::OnEnd(bool installed) {
    face_.ShowUpgrading(false);
    installing_ = false;
    has_installed_ = installed;
    if (client_) {
        UptpPstMsg(&server_, installed ? kUptpInstallCompleted : kUptpInstallFailed,
                   client_->address(), client_->port());
    } else {
        server_.EndUpgrade();
    }
    if (!installed) {
        const bool is_local = !std::exchange(client_, {});
        if (is_local) face_.Tell((u"The new version was not installed. " + failure_).c_str());
        return;
    }
    start_timer(window_, kGoodbyeTimer, client_ ? kGoodbye : 0);
}

// Has the new version's agent take over, because this program is still the old version's.
void UpgradeAgent::ComeBack() {
    plan_successor();
    post_quit_message(0);
}

}  // namespace zn
