// A recorder for tests. Consoles on its PC and on the network get moving pictures of 16 cameras.
// Those on its PC also get the sound of 2 microphones.
#pragma once

#include <atomic>
#include <thread>
#include <vector>

#include "media/core/local/shs_server.h"
#include "media/core/remote/sks_server.h"

namespace zn::test {

constexpr int kCameras = 16;
constexpr int kMicrophones = 2;

// Every byte of a frame follows from its camera and number, so a reader sees whether it is whole.
// The header's time is the number.
void fill_frame(STREAMHDR* header, int camera, int64_t number, int length);
bool is_whole(int stream, const STREAMHDR* header);

class Recorder : public ShsServer {
 public:
    explicit Recorder(int listen_key);
    ~Recorder() override;

    int OnConnect(shstype, const ZNGUID* passport) override {
        return network.PassportCheck(passport);
    }

    // One frame of each camera and one record of each microphone.
    void publish(int64_t number, int frame_length);
    // Gives one more recorded frame of each camera to the consoles that play, back up or search.
    // Skips a camera whose last frame no console has taken yet. The recordings never end.
    void play(int frame_length);
    uint16_t port() const { return port_; }

    SksServer network;

 private:
    void accept_consoles();
    void serve(int sock);
    bool answer(int sock, SksSession& session);
    bool send_newest(int sock, SksSession& session, int camera);

    int64_t played_ = 0;
    uint16_t port_ = 0;
    int listener_ = -1;
    std::atomic<bool> quit_ = false;
    std::thread acceptor_;
    std::vector<std::thread> connections_;
};

}  // namespace zn::test
