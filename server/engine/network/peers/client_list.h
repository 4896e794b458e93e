// The recorder's connections, and what they are told unasked.
//
// A push only queues (see client.h): any thread may make one, under any lock. Notifications go to
// connections with a control login and no media login. On other connections they would come
// between the packets of a stream.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <string>
#include <vector>

#include "server/engine/context/context.h"

namespace zn {

class ZnClient;
struct PKB_HDD_STATUS_ASK;
struct PKB_NET_INFO_CHG_ASK;
struct PKB_POS_OCCUR_ASK;
struct ZNGUID;

class ClientList {
 public:
    using Packet = std::span<const uint8_t>;
    using Choice = std::function<bool(const ZnClient&)>;

    // --- To those who asked for it
    // Kinds: 0 camera type, 1 recording type, 2 camera state, 3 alarm input, 4 alarm output.
    // Returns 0 for another kind, or an index outside 0 to 31. As a recording type tells of motion,
    // it goes only to those who may watch the camera.
    int SendStatus(int index, int kind, uint32_t value);
    void SendDbStatus(uint32_t drive, uint64_t total, uint64_t used, uint64_t used_by_events);
    void SendDbOverwrited(bool overwriting);
    // These two only to those who may watch the camera.
    void SendEventOccur(int camera, uint32_t kind, uint16_t seconds);
    void SendPosOccurs(const PKB_POS_OCCUR_ASK& line);
    void SendHddStatus(const PKB_HDD_STATUS_ASK& status);
    void SendPortChange(uint32_t old_port, uint32_t new_port);
    // Sends a whole packet to those who have asked for any of these AskFlags.
    void Notify(uint32_t ask_flags, Packet packet);

    // --- To all consoles
    // The recorder's address or port has changed.
    void SendNetInfoChange(const PKB_NET_INFO_CHG_ASK& change);
    void SendNetIpChg(uint32_t old_address, uint32_t new_address);
    // To those on other PCs; the programs of this one hear it by a window message.
    void SendUpdateSetup(int type);
    // The last that they hear: the list is empty afterwards.
    void SendSysReboot();

    // --- To the chosen ones, whether logged in or not. False when there is none.
    bool PushToAll(const Choice& chosen, Packet packet);
    bool PushToFirst(const Choice& chosen, Packet packet);

    // --- To live sessions
    // Whether any session wants the camera's pictures, or gets its sound.
    bool IsWatched(int camera);
    bool IsHeard(int camera);
    // The camera's shared live stream has a new picture.
    void AnnounceLivePicture(int camera);
    // Encoded sound of 16,000 samples a second, that began at `time` on the pictures' clock.
    void SendLiveAudioStream(int camera, int64_t time, const ZNGUID& codec, int length,
                             const uint8_t* data);

    // --- For the connections themselves
    void Add(std::shared_ptr<ZnClient> client);
    void Remove(const ZnClient& client);
    std::vector<std::shared_ptr<ZnClient>> All();
    // Sets the cameras that the client may watch from now on, and tells it how the new ones are
    // being recorded.
    void SetVisible(ZnClient& client, uint32_t cameras);

    // At most `most` other PCs may be logged in at once. A PC takes one of these places with its
    // first login, and keeps it until its last connection that has logged in is gone. Consoles are
    // told how many places are taken.
    enum class Place { kNone, kShared, kNew };
    Place TakePlace(uint32_t address, uint32_t most);
    bool LeavePlace(uint32_t address);  // true when it is free now
    uint32_t GetConnectionCount() const;

 private:
    void SendRemoteConnectionCount();

    mutable std::mutex places_lock_;  // taken before lock_, so that counts are told in their order
    std::map<uint32_t, int> places_;  // connections by address

    std::mutex lock_;  // guards the list; taken before a client's own lock
    std::vector<std::shared_ptr<ZnClient>> clients_;

    // How each camera is being recorded. SendStatus sets this before it tells the consoles.
    // Otherwise a console that gets the right to see the camera just then could miss the change.
    std::array<std::atomic<uint32_t>, kMostCameras> record_types_{};
};

}  // namespace zn
