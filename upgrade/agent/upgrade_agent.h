// The upgrade agent's work: it takes packages over the network, checks who has made them, and
// installs them. It needs no screen: what it asks or tells the operator goes through an AgentFace.
//
// The agent belongs to the thread that made it, which runs a message loop.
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
    // The title of the agent's window. Other programs see from it whether the agent can ask
    // anybody.
    virtual const char16_t* Title() const { return u""; }
    // Asks for the package of an upgrade that begins at the PC itself. "" when the operator
    // cancels.
    virtual std::u16string ChoosePackage() = 0;
    virtual void Tell(const char16_t* text) = 0;
    virtual void ShowUpgrading(bool shown) = 0;
};

class UpgradeAgent {
 public:
    explicit UpgradeAgent(AgentFace& face);
    ~UpgradeAgent();

    // Returns "", or a sentence that says why the program can't go on.
    std::u16string Start();
    // The agent's hidden window, which other programs find by its class. WM_CLOSE to it ends the
    // program's message loop.
    platform::HWND window() const { return window_; }

    uint16_t port() const { return port_; }
    // Listens on another port from now on. False, and nothing changes, when that port is taken.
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
    Cs refusals_lock_;  // guards next_refusal_told_, which the server's threads use, too
    std::map<std::u16string, int64_t> next_refusal_told_;  // when each reason may be logged again
    UptpServer server_;

    // The upgrade that is under way, if any.
    std::optional<AcceptedPackage> package_;  // from its check until its installation begins
    std::optional<ipkey> client_;  // who has sent the package; none for an upgrade at the PC itself
    std::u16string failure_;       // why the installation failed; the worker sets it before kEnded
    bool asks_ = false;            // the window that asks for a package is open
    bool installing_ = true;       // also while an interrupted upgrade is undone
    bool has_installed_ = false;  // the new version is there, but this program is still the old one

    Worker worker_{4};  // checks and installs
};

}  // namespace zn
