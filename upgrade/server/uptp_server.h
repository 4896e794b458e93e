// The agent's side of an upgrade: answers who asks for the version, takes a package into a folder,
// and tells the client how its installation went. One client at a time is served, and one package
// at a time is taken.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "upgrade/server/package_file.h"
#include "upgrade/sockets/uptp_common.h"

namespace zn {

class UptpServer : public UptpCommon {
 public:
    // A client that says nothing for so long is left.
    explicit UptpServer(std::chrono::milliseconds patience = std::chrono::seconds(1200))
        : patience_(patience) {}
    ~UptpServer() override;

    // Results are 0, or 1 on failure. Port 0 is one that the system picks. The second does it at
    // once. An old port is given up when the new one is open and no client is served any more.
    uint32_t CreateServer(uint16_t port);
    uint32_t ChangePort(uint16_t port);
    uint16_t GetPort() const;  // 0 while it listens at none
    uint32_t CloseServer();
    uint32_t DelClient(const ipkey& client);
    uint32_t DelAllClient();

    uint32_t SetSavePath(const std::u16string& folder);
    std::u16string GetSavePath() const;
    std::u16string GetPkgPath() const;  // of the last package that came

    // Asked at the head of each package, on a thread of the server's. One that is not taken is
    // answered "failed" before anything of it is read. Set before StartUp; without it all are
    // taken.
    std::function<bool()> takes_packages;
    // Told of each that is answered "failed" because it cannot be written. As above.
    std::function<void()> on_unwritten;

    // Answers those who have asked, with a version block (packets.h).
    uint32_t SetVersion(const uint8_t* data, uint32_t length);

    // One upgrade at a time, whoever began it. From WM_ZNUPGREMOTE_COMPLETED until the message
    // kUptpInstallCompleted or kUptpInstallFailed, and between these two calls, each package that
    // comes is answered "failed". By then the package is deleted.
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
    std::vector<ipkey> asked_;  // for the version

    PackageRoom room_;

    // The package that comes in: of the thread of the client's group.
    struct {
        const UptpSocket* from = nullptr;
        std::u16string path;
        std::unique_ptr<PackageFile> file;  // null: it is only read, and refused at its end
        uint32_t left = 0;
        UptpSocket::Clock::time_point due;
    } package_;
};

}  // namespace zn
