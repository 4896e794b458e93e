// The client of an upgrade: sends one package to many recorders at once, asks the application
// before each whether to send, and follows how the installation goes.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "upgrade/package/uptp_package.h"
#include "upgrade/sockets/uptp_common.h"

namespace zn {

struct UptpSvrInfo {
    enum State : uint32_t {
        kNew = 0,
        kInstalled = 2,
        kConnecting = 3,
        kAsked = 4,  // for its version
        kLost = 5,   // the connection was never made, or ended before the result came
        kNotSent0 = 6,
        kNotSent1 = 7,
        kNotSent4 = 8,
        kBusy = 9,
        kSending = 10,
        kSent = 11,
        kFailed = 12,
    };

    ipkey key;
    State state = kNew;
    bool selected = true;
    bool in_progress = false;
    uint32_t failures = 0;  // on this connection
    uint32_t bytes_sent = 0, bytes_total = 0;
};

// The application's answer to WM_ZNUPGREMOTE_VERSION, given with the message kUptpSendPkgData. Both
// answers below send the package. With the answers 0, 1 and 4 nothing is sent, and the recorder's
// state becomes kNotSent0, kNotSent1 or kNotSent4.
enum UptpDecision : uint32_t { kUptpSend = 2, kUptpSendToo = 3 };

class UptpClient : public UptpCommon {
 public:
    // A package that could not be installed is offered again after the pause, three times in all.
    explicit UptpClient(std::chrono::milliseconds retry_pause = std::chrono::seconds(3))
        : retry_pause_(retry_pause) {}
    ~UptpClient() override;

    // Results are 0, or 1 on failure. A recorder that is in the list already is selected again.
    uint32_t AddServer(const char16_t* host, uint16_t port);
    uint32_t DelServer(const ipkey& server);
    uint32_t DelAllServer();
    std::vector<UptpSvrInfo> GetSvrList() const;
    std::optional<UptpSvrInfo> GetSvrInfo(const ipkey& server) const;
    uint32_t GetConnectCount() const;

    // Chooses the package to send. It must live until the last connection has ended, and is
    // forgotten then. Fails while there is a connection.
    uint32_t SetPackage(const UptpPackage* package);
    uint32_t SendPackage();    // to those that are selected
    uint32_t SendPackageTo();  // to all

 protected:
    static const UptpMsgEntry m_cMsgEntry[];
    static const UptpMsgMap m_cMsgMap;
    const UptpMsgMap* GetUptpMsgMap() const override { return &m_cMsgMap; }

    void EventConnt(UptpSocket& socket) override;
    bool EventWrite(UptpSocket& socket) override;
    bool EventTime(UptpSocket& socket) override;
    Parsed ParseRsp(UptpSocket& socket) override;
    Parsed ParseNtf(UptpSocket& socket) override;

    Param OnDisconnected(Param address, Param port) override;
    virtual Param OnSendPkgData(Param key, Param decision);
    virtual Param OnSendPackage(Param, Param);
    virtual Param OnSendPackageTo(Param, Param);

 private:
    bool SetPkgData();
    void ConnectTo(UptpSvrInfo& server);
    void AskForVersion(UptpSocket& socket);
    Parsed TakeFailure(UptpSocket& socket);
    void SetNetState(const ipkey& server, UptpSvrInfo::State state, uint32_t sent = 0,
                     uint32_t total = 0);

    const std::chrono::milliseconds retry_pause_;

    // Guarded by the endpoint's lock.
    std::map<ipkey, UptpSvrInfo> servers_;
    const UptpPackage* package_ = nullptr;
    UptpPacket packet_;  // with the package, for all connections
};

}  // namespace zn
