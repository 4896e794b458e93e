// Plays the microphones of other PCs, each with its own volume and pan.
#pragma once

#include <mutex>
#include <vector>

#include "audio/stream/audio_play_node.h"
#include "audio/stream/stream_manager.h"

namespace zn {

// `peer` is an address without the port, as sock_addr_to_str writes it. Of several players with the
// same address, the first is meant. Any thread may call these functions, but none while Create or
// Destroy runs.
class CAudioStreamPlayManager : public CStreamManagerBase {
 public:
    ~CAudioStreamPlayManager() override { Destroy(); }

    // 0 when there is no sound card.
    int Create(int max_players, void* window);

    // 1 when the player is connected, which may take 20 seconds. Also 1 when all places are taken,
    // but then there is no new player. When a talker goes, his player is silent until it is
    // destroyed.
    int CreatePlayer(const std::string& host, int port);
    void DestroyPlayer(const std::string& peer);
    int FindPlayer(const std::string& peer);  // its place, or -1

    // Hundredths of a decibel: the volume up to 0, the pan from -10000 (left) to 10000 (right). A
    // new player begins at the right.
    int GetVolume(const std::string& peer, int32_t* volume);
    int SetVolume(const std::string& peer, int32_t volume);
    int GetPan(const std::string& peer, int32_t* pan);
    int SetPan(const std::string& peer, int32_t pan);
    int GetVolumeInfo(int32_t* max, int32_t* min);

    // The loudest sample of the frame that is being played, as cbDecodeBuffer gives it in `peak`.
    int GetAPValue(const std::string& peer);
    void Destroy() override;

 private:
    using Node = std::shared_ptr<AudioPlayNode>;

    std::vector<Node>::iterator locate(const std::string& peer);
    Node find(const std::string& peer);

    std::unique_ptr<CTwAudioPlayback> playback_;
    std::mutex mutex_;  // guards the nodes; never held while a thread is joined
    std::vector<Node> nodes_;
};

}  // namespace zn
