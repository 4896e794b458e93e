// The upgrade agent's work: it answers on the network, checks who made a package that comes, and
// has it installed. It needs no screen. Whatever faces the operator is an AgentFace.
//
// It belongs to the thread that made it, which runs a message loop.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "common/log/event_log.h"
#include "common/sync/cs.h"
#include "upgrade/agent/installation/installation.h"
#include "upgrade/server/uptp_server.h"

namespace zn {

class AgentFace {
 public:
    virtual ~AgentFace() = default;
    // That of the agent's window, by which the other programs know whether it can ask anybody.
    virtual const char16_t* Title() const { return u""; }
    // For the upgrade that begins at the PC itself. "" when the operator thinks better of it.
    virtual std::u16string ChoosePackage() = 0;
    virtual void Tell(const char16_t* text) = 0;
    virtual void ShowUpgrading(bool shown) = 0;
};

class UpgradeAgent {
 public:
    explicit UpgradeAgent(AgentFace& face);
    ~UpgradeAgent();

    // "", or why the program can't go on, as a sentence.
    std::u16string Start();
    // Hidden, of the class by which others find the agent. WM_CLOSE ends the program's loop.
    platform::HWND window() const { return window_; }

    uint16_t port() const { return port_; }
    // Listens there once no client is served. False, and nothing changes, for a port that is taken.
    bool ChangePort(uint16_t port);

 private:
    void Listen();
    Param OnMessage(platform::HWND window, uint32_t message, Param wParam, Param lParam);
    void OnPackage(const ipkey& client);
    void OnLocalUpgrade();
    void OnAccepted();
    void OnEnd(bool installed);
    void ComeBack();
    bool TakesPackages();
    const char16_t* LoadLocalPackage(const std::u16string& path);
    std::u16string CheckPackage(const std::u16string& path);
    std::u16string CheckVersion(const std::u16string& version) const;
    void Log(LogLevel level, const std::u16string& text);
    void LogRefusal(const std::u16string& why);

    AgentFace& face_;
    platform::HWND window_ = nullptr;
    uint16_t port_ = 0;
    ZnLog log_;
    Cs refusals_lock_;  // guards the next, which the server's threads use, too
    std::map<std::u16string, int64_t> next_refusal_told_;  // by its reason
    UptpServer server_;

    // The upgrade that is under way, if any. The worker's between OnAccepted and kEnded.
    std::optional<AcceptedPackage> package_;
    std::optional<ipkey> client_;  // who has sent it; none at the PC itself
    std::u16string failure_;       // the worker's until kEnded
    bool asks_ = false;            // for the file of a package
    bool installing_ = true;       // or putting back what was interrupted
    bool has_installed_ = false;   // this program is that of the version before

    Worker worker_{4};  // checks and installs
};

}  // namespace zn
