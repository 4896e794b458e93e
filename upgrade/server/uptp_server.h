// The agent's side of an upgrade: tells clients its version, stores the package that one sends, and
// tells that client how the installation went. While a client is connected, others are told to come
// later.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "upgrade/server/package_file.h"
#include "upgrade/sockets/uptp_common.h"

namespace zn {

class UptpServer : public UptpCommon {
 public:
    // A client that is silent for `patience` is disconnected.
    explicit UptpServer(std::chrono::milliseconds patience = std::chrono::seconds(1200))
        : patience_(patience) {}
    ~UptpServer() override;

    // Both make the server listen on another port; with 0 the system chooses it. When ChangePort
    // returns, the new port is open. CreateServer only begins to open it. The old port is closed
    // when the new one is open and no client is served any more. Results are 0, or 1 on failure.
    uint32_t CreateServer(uint16_t port);
    uint32_t ChangePort(uint16_t port);
    uint16_t GetPort() const;  // 0 while it listens on none
    uint32_t CloseServer();
    uint32_t DelClient(const ipkey& client);
    uint32_t DelAllClient();

    uint32_t SetSavePath(const std::u16string& folder);
    std::u16string GetSavePath() const;
    std::u16string GetPkgPath() const;  // of the last package that came in whole

    // Called when a package begins to arrive, on a thread of the server's. If it returns false, the
    // client is told "failed" and disconnected. Set it before StartUp; without it all packages are
    // taken.
    std::function<bool()> takes_packages;
    // Called when a package is refused because it cannot be written. Set before StartUp, too.
    std::function<void()> on_unwritten;

    // Sends a version block (packets.h) to the clients that have asked for the version.
    uint32_t SetVersion(const uint8_t* data, uint32_t length);

    // Begin and end an upgrade at the PC itself. There is one upgrade at a time: between these two
    // calls, and from WM_ZNUPGREMOTE_COMPLETED until the message kUptpInstallCompleted or
    // kUptpInstallFailed, each further package is answered "failed". Before the agent sends that
    // message, it deletes the package, because the server then reserves the disk space for the next
    // one.
    bool BeginUpgrade() { return !upgrading_.exchange(true); }
    void EndUpgrade() { upgrading_ = false; }

 protected:
    static const UptpMsgEntry m_cMsgEntry[];
    static const UptpMsgMap m_cMsgMap;
    const UptpMsgMap* GetUptpMsgMap() const override { return &m_cMsgMap; }

    void EventAccpt(UptpSocket& listener) override;
    bool EventRead0(UptpSocket& socket) override;
    bool EventWrite(UptpSocket& socket) override;
    void EventClose(UptpSocket& socket) override;
    Parsed ParseReq(UptpSocket& socket) override;
    Parsed ParseRsp(UptpSocket& socket) override;

    Param OnCleanUp(Param, Param) override;
    Param OnAccepted(Param address, Param port) override;
    virtual Param OnCreateServer(Param, Param port);
    virtual Param OnCloseServer(Param, Param);
    virtual Param OnInstallFailed(Param address, Param port);
    virtual Param OnInstallCompleted(Param address, Param port);

 private:
    bool IsServing() const;
    void LeaveOldPorts();
    void ExpectMore(UptpSocket& socket);
    Parsed BeginPackage(UptpSocket& socket);
    Parsed GoOnWithPackage(UptpSocket& socket);
    Parsed FinishPackage(UptpSocket& socket);
    Parsed RefuseUnwritten(UptpSocket& socket);
    Param SendResult(const ipkey& client, uint32_t result);

    const std::chrono::milliseconds patience_;
    std::atomic<bool> upgrading_ = false;

    // Guarded by the endpoint's lock.
    std::u16string save_path_, package_path_;
    std::vector<ipkey> asked_;  // clients that wait for the version

    PackageRoom room_;

    // The package that is coming in. Only the thread that serves its client uses it.
    struct {
        const UptpSocket* from = nullptr;
        std::u16string path;
        // Null if another upgrade was under way when the package began. Then the package is read
        // without being stored, and answered "failed" at its end.
        std::unique_ptr<PackageFile> file;
        uint32_t left = 0;
        UptpSocket::Clock::time_point due;
    } package_;
};

}  // namespace zn
