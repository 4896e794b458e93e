/*
 * Keeps the list of connections and passes news to those that may have it. The Send methods build
 * a packet and give it, with a condition, to PushToAll, which queues it in each matching
 * connection; the connections' own threads send it later, so a slow peer does not hold up the
 * caller. The conditions read flags and camera masks that the connections carry. Separately,
 * places_ counts connections by address under places_lock_, which is taken before lock_ when both
 * are needed.
 */
#include "server/engine/network/peers/client_list.h"

#include <algorithm>

#include "media/records/camera_states.h"
#include "server/engine/network/peers/client.h"
#include "server/engine/streams/block.h"
#include "services/packets/notification_bodies.h"

namespace zn {
namespace {

template <class Body>
PacketBytes packet_of(uint32_t code, const Body& body) {
    return make_packet(code, write_body(body));
}

bool is_camera(int camera) { return camera >= 0 && camera < kMostCameras; }

// Tests ask_flags and not `asked`, so a flag that the peer's rights don't allow has no effect.
bool wants(const ZnClient& client, uint32_t ask_flags) {
    return client.is_console() && client.ask_flags & ask_flags;
}

}  // namespace

// `kind` is the position in kKinds, so the order of that table is part of the interface. Returns 0
// for an index or kind out of range, and 1 otherwise, even if nobody was told.
int ClientList::SendStatus(int index, int kind, uint32_t value) {
    static constexpr struct {
        PK_NOTIFY_CODE code;
        AskFlag flag;
    } kKinds[] = {{kNotifyCameraType, kAskCameras},
                  {kNotifyRecordType, kAskCameras},
                  {kNotifyCameraState, kAskCameras},
                  {kNotifyAlarmIn, kAskAlarmIn},
                  {kNotifyAlarmOut, kAskAlarmOut}};
    if (!is_camera(index) || kind < 0 || kind >= std::ssize(kKinds)) return 0;
    const auto& [code, flag] = kKinds[kind];
    // Stored before it is sent: a console that begins to see the camera just after the push then
    // gets the new value from SetVisible.
    if (code == kNotifyRecordType) record_types_[index] = value;
    const auto tell_those_who = [&](bool see_it) {
        PushToAll([&](const ZnClient& c) { return wants(c, flag) && c.sees(index) == see_it; },
                  packet_of(code, PKB_CAM_STATE_ASK{index, value}));
    };
    // Consoles that see the camera get the full value. The lambda reads `value` by reference, so
    // this round must run before the bit is cleared for the rest.
    tell_those_who(true);
    if (code == kNotifyCameraState) value &= ~kCameraInstantRecording;
    // Consoles that don't see the camera are not told its record type, but they do get the other
    // kinds.
    if (code != kNotifyRecordType) tell_those_who(false);
    return 1;
}

void ClientList::SetVisible(ZnClient& client, uint32_t cameras) {
    const std::lock_guard guard(lock_);
    // Only cameras that were added are reported: when the mask goes from 0b0011 to 0b0110, the
    // console is told the record type of camera 2 alone.
    const uint32_t before = client.visible.exchange(cameras);
    if (!wants(client, kAskCameras)) return;
    for (int camera = 0; camera < kMostCameras; ++camera) {
        if (!client.sees(camera) || before >> camera & 1) continue;
        client.Push(packet_of(kNotifyRecordType, PKB_CAM_STATE_ASK{camera, record_types_[camera]}));
    }
}

void ClientList::SendDbStatus(uint32_t drive, uint64_t total, uint64_t used,
                              uint64_t used_by_events) {
    const PKB_DB_STG_INFO_RSP figures{drive, static_cast<int64_t>(total),
                                      static_cast<int64_t>(used),
                                      static_cast<int64_t>(used_by_events)};
    Notify(kAskDbStatus, packet_of(kNotifyDbStatus, figures));
}

void ClientList::SendDbOverwrited(bool overwriting) {
    Notify(kAskDbOverwrited, packet_of(kNotifyDbOverwrited, uint8_t{overwriting}));
}

void ClientList::SendEventOccur(int camera, uint32_t kind, uint16_t seconds) {
    if (!is_camera(camera)) return;
    PushToAll([&](const ZnClient& c) { return wants(c, kAskEvents) && c.sees(camera); },
              packet_of(kNotifyEvent, PKB_EVENT_OCCUR_ASK{camera, kind, seconds}));
}

void ClientList::SendPosOccurs(const PKB_POS_OCCUR_ASK& line) {
    PushToAll(
        [&](const ZnClient& c) {
            // Seeing one of the line's cameras is enough for a remote console. A line with no
            // camera at all goes to local ones only.
            return wants(c, kAskPos) && (c.is_local() || c.visible & line.cameras);
        },
        packet_of(kNotifyPos, line));
}

void ClientList::SendHddStatus(const PKB_HDD_STATUS_ASK& status) {
    Notify(kAskHddStatus, packet_of(kNotifyHddStatus, status));
}

void ClientList::SendPortChange(uint32_t old_port, uint32_t new_port) {
    Notify(kAskPortChange, packet_of(kNotifyPortChange, PKB_PORT_CHANGE_ASK{old_port, new_port}));
}

void ClientList::SendRemoteConnectionCount() {
    // Reads places_ without locking, so the caller must hold places_lock_, as TakePlace and
    // LeavePlace do.
    const PKB_REMOTE_COUNT_RSP count{static_cast<uint32_t>(places_.size())};
    Notify(kAskRemoteCount, packet_of(kNotifyRemoteCount, count));
}

void ClientList::Notify(uint32_t ask_flags, Packet packet) {
    PushToAll([&](const ZnClient& c) { return wants(c, ask_flags); }, packet);
}

void ClientList::SendNetInfoChange(const PKB_NET_INFO_CHG_ASK& change) {
    // Other kinds of change are dropped. These two go to every console, whether it has asked for
    // news or not.
    if (change.kind != kNetAddressChanged && change.kind != kNetPortChanged) return;
    PushToAll(&ZnClient::is_console, packet_of(kNotifyNetChange, change));
}

void ClientList::SendNetIpChg(uint32_t old_address, uint32_t new_address) {
    SendNetInfoChange({kNetAddressChanged, old_address, new_address, {}, {}});
}

void ClientList::SendUpdateSetup(int type) {
    PushToAll([](const ZnClient& c) { return c.is_console() && !c.is_local(); },
              packet_of(kNotifySetupChanged, type));
}

void ClientList::SendSysReboot() {
    PushToAll(&ZnClient::is_console, make_packet(kNotifyReboot));
    // Locked only now, because PushToAll takes the lock itself. After the list is emptied, later
    // news reaches none of these connections, though a thread that shares ownership of one still
    // keeps it.
    const std::lock_guard guard(lock_);
    clients_.clear();
}

bool ClientList::PushToAll(const Choice& chosen, Packet packet) {
    const std::lock_guard guard(lock_);
    bool any = false;
    for (const auto& client : clients_) {
        if (!chosen(*client)) continue;
        // Push waits for no peer and doesn't call back into this list, so it can run under the
        // lock. The result tells that somebody was chosen, not that the packet has arrived.
        client->Push(packet);
        any = true;
    }
    return any;
}

bool ClientList::PushToFirst(const Choice& chosen, Packet packet) {
    const std::lock_guard guard(lock_);
    for (const auto& client : clients_) {
        // Connections that have ended are passed over, so that the packet goes to one that can
        // still send it. The order is that of Add.
        if (client->has_ended() || !chosen(*client)) continue;
        client->Push(packet);
        return true;
    }
    return false;
}

bool ClientList::IsWatched(int camera) {
    const std::lock_guard guard(lock_);
    // Counts what connections want, even a camera that they may not see.
    return std::ranges::any_of(clients_, [&](const auto& c) { return c->watched >> camera & 1; });
}

bool ClientList::IsHeard(int camera) {
    const std::lock_guard guard(lock_);
    return std::ranges::any_of(clients_, [&](const auto& c) { return c->heard >> camera & 1; });
}

void ClientList::AnnounceLivePicture(int camera) {
    if (!is_camera(camera)) return;
    const std::lock_guard guard(lock_);
    for (const auto& client : clients_) client->AnnounceLivePicture(camera);
}

void ClientList::SendLiveAudioStream(int camera, int64_t time, const ZNGUID& codec, int length,
                                     const uint8_t* data) {
    constexpr AUDDATFMT kBoardSound = {.sample_rate = 16'000, .channels = 1, .bits = 8};
    // A negative length would become a huge size in the cast below.
    if (!is_camera(camera) || length <= 0) return;
    Block sound;
    sound.SetSound(time, codec, kBoardSound, {data, static_cast<size_t>(length)});
    PacketBytes packet;
    append_stream_packet(packet, camera, sound.header());
    // Goes by `heard` alone: neither ask flags nor a control login are needed.
    PushToAll([&](const ZnClient& c) { return c.heard >> camera & 1; }, packet);
}

void ClientList::Add(std::shared_ptr<ZnClient> client) {
    const std::lock_guard guard(lock_);
    clients_.push_back(std::move(client));
}

void ClientList::Remove(const ZnClient& client) {
    const std::lock_guard guard(lock_);
    // Finding nothing is no error: SendSysReboot may have emptied the list before.
    std::erase_if(clients_, [&](const auto& listed) { return listed.get() == &client; });
}

std::vector<std::shared_ptr<ZnClient>> ClientList::All() {
    const std::lock_guard guard(lock_);
    return clients_;
}

ClientList::Place ClientList::TakePlace(uint32_t address, uint32_t most) {
    const std::lock_guard guard(places_lock_);
    // The limit is on addresses, not connections. With `most` at 2 and places held by A and B,
    // another connection from A is kShared, and one from C gets kNone. Checked before the
    // increment, which would itself add the address.
    if (!places_.contains(address) && places_.size() >= most) return Place::kNone;
    if (++places_[address] > 1) return Place::kShared;
    SendRemoteConnectionCount();
    return Place::kNew;
}

bool ClientList::LeavePlace(uint32_t address) {
    const std::lock_guard guard(places_lock_);
    // Call it once for each place that TakePlace gave. The entry goes with the address's last
    // connection, because the size of places_ is the count that is reported.
    if (--places_[address] > 0) return false;
    places_.erase(address);
    SendRemoteConnectionCount();
    return true;
}

uint32_t ClientList::GetConnectionCount() const {
    const std::lock_guard guard(places_lock_);
    return static_cast<uint32_t>(places_.size());
}

}  // namespace zn
