// The recorder's side of the network: it listens, gives each connection a thread, and calls other
// PCs that are to be told of an emergency or a backup.
#pragma once

#include <memory>
#include <string>

#include "server/engine/network/listener.h"
#include "server/engine/network/peers/guesses.h"
#include "server/engine/network/peers/quota.h"
#include "server/engine/network/peers/refusals.h"

namespace zn {

class Connections;
class Passports;
class RecentRecordings;
class RemoteLive;
class Senders;
class ZnClient;
struct tagBACKUP_INFO;

struct EmergencyNotice {
    uint32_t kind;           // EventKind
    int32_t index;           // of the camera or alarm input
    uint64_t event_value;    // a bit for each camera that records the event
    uint32_t monitor_value;  // the dwell time in the monitor's settings
};

class ZnSvrHandler : public DvrSvrHandler {
 public:
    explicit ZnSvrHandler(DvrSvrCtx& ctx);
    ~ZnSvrHandler() override;

    int Start() override;
    // Ends all connections.
    void Stop() override;

    // These two never wait, and only the log tells when the other PC cannot be reached.
    //
    // Tells an emergency monitor of an event, over a connection on which it has asked for this, or
    // over a new one.
    void OccurEmgMonitor(const std::u16string& host, uint16_t port, const EmergencyNotice& notice);
    // Sends a job to the backup console at `address`, which may then fetch what `requester` could
    // back up himself.
    void SendBakInfo(uint32_t address, const tagBACKUP_INFO& job, const ZnClient& requester);

    // What the connections share.
    Passports& passports() const { return *passports_; }
    RemoteLive& live() const { return *live_; }
    RecentRecordings& recent_recordings() const { return *recent_recordings_; }
    // Limits that keep peers from using up the memory and the file descriptors that recording
    // needs, and from guessing passwords.
    Quota& logins_by_address() { return logins_by_address_; }
    Quota& body_bytes_by_user() { return body_bytes_by_user_; }
    Quota& answers_by_address() { return answers_by_address_; }
    Refusals& refusals() { return refusals_; }
    Guesses& guesses() { return guesses_; }

 private:
    void OnAccept(int socket) override;
    void OnPass() override;

    Quota logins_by_address_{64};         // a console needs five at most
    Quota body_bytes_by_user_{32 << 20};  // three of the largest bodies
    Quota answers_by_address_{4};         // only for answers that can be long
    Refusals refusals_;
    Guesses guesses_{u"setup\\known-pcs.txt"};
    int64_t rights_applied_ = 0;  // hqtime_now_ms; only for the listener's thread
    const std::unique_ptr<Passports> passports_;
    const std::unique_ptr<RemoteLive> live_;
    const std::unique_ptr<RecentRecordings> recent_recordings_;
    const std::unique_ptr<Connections> connections_;
    const std::unique_ptr<Senders> senders_;
};

}  // namespace zn
