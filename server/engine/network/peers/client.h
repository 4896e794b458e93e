// One connection of the recorder, as all threads see it: who is at the other end, and the way to
// send him something.
//
// Only the connection's own thread reads and writes its socket. Everybody else pushes into a
// bounded queue and never waits.
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "common/ids/guid.h"
#include "media/core/model/media.h"

namespace zn {

// The login by which a peer was let in; all fields are empty before it. A user on another PC can
// switch to the guest: then `user` is the guest, and `proven` is still himself. Otherwise both are
// the same.
struct PeerLogin {
    std::u16string user;                    // in whose name the control requests run
    std::u16string proven;                  // whose password was shown
    std::u16string password;                // the one that was shown
    uint16_t project = 0, application = 0;  // ZnPrj and ZnApp, as the program says
    bool operator==(const PeerLogin&) const = default;
};

// What a remote peer has shown at its media login.
struct ShownPassport {
    ZNGUID passport{};
    shstype kind = kShsNone;  // of the session
};

class ZnClient {
 public:
    // Takes the socket over. An outgoing connection is one that the recorder has made.
    ZnClient(int socket, bool outgoing);
    ~ZnClient();
    ZnClient(const ZnClient&) = delete;
    ZnClient& operator=(const ZnClient&) = delete;

    uint32_t address() const { return address_; }  // the peer's, its first number in the top byte
    uint16_t peer_port() const { return peer_port_; }
    bool is_outgoing() const { return outgoing_; }
    // A program of the recorder's own user, or of root, at 127.0.0.1. It could read and change the
    // recorder's files, so its rights are not checked.
    bool is_local() const { return local_; }
    std::u16string address_text() const;  // for the log: "Local", or the four numbers

    PeerLogin login() const;
    void set_login(const PeerLogin& login);
    std::u16string user() const { return login().user; }
    std::optional<ShownPassport> shown() const;
    void set_shown(const ShownPassport& shown);

    // Set by the connection's thread, for the threads that push. The class Passports also takes
    // cameras out of `heard`.
    std::atomic<bool> control_login = false;
    std::atomic<bool> media_login = false;
    std::atomic<bool> refused = false;  // its login was refused; it may still wait for the answer
    std::atomic<uint32_t> asked = 0;    // AskFlag
    std::atomic<uint32_t> watched = 0;  // cameras whose live pictures it wants, allowed or not
    std::atomic<uint32_t> heard = 0;    // cameras whose live sound it gets
    std::atomic<bool> adjusts = false;  // has changed how pictures look, and perhaps not saved it

    // Set by apply_rights, because threads that push may not wait for the accounts' lock.
    std::atomic<uint32_t> ask_flags = 0;  // the flags of `asked` that are allowed
    std::atomic<uint32_t> visible = 0;    // cameras that it may watch
    bool sees(int camera) const { return visible >> camera & 1; }

    // Whether it gets notifications.
    bool is_console() const { return control_login && !media_login; }

    // --- For any thread
    // Queues a whole packet. A peer that lets the queue fill up loses its connection.
    void Push(std::span<const uint8_t> packet);
    void AnnounceLivePicture(int camera);
    // Ends the connection: its thread wakes from whatever it waits for.
    void End();
    bool has_ended() const { return ended_; }
    // Whether the peer has taken nothing for `ms`, though something waits to be sent.
    bool is_deaf(int64_t ms) const;
    bool is_line_lost() const;

    // --- For the connection's thread
    // Sleeps until there is something to read or to send, a live picture, or the time is over.
    static constexpr int kNoLimit = -1;
    void Wait(int ms);
    // Sleeps until the time is over or the connection is broken. What the peer sends does not wake
    // it.
    void Pause(int64_t ms);
    // Whether the peer has closed its end, though what it has sent may still be unread.
    bool has_left() const;
    // Does not wait: the number of bytes, 0 for none, -1 at the end.
    int Receive(uint8_t* buffer, int size);
    // These two wait until all is sent. False when the connection is over.
    bool SendPacket(std::span<const uint8_t> packet);
    bool SendPushed();
    uint32_t TakeNewPictures() { return new_pictures_.exchange(0); }

 private:
    void wake();

    const int socket_;
    const int wake_event_;
    const bool outgoing_;
    uint32_t address_ = 0;
    uint16_t peer_port_ = 0;
    bool local_ = false;
    std::atomic<bool> ended_ = false;
    std::atomic<uint32_t> new_pictures_ = 0;
    std::atomic<int64_t> stuck_since_ = 0;  // hqtime_now_ms; 0: it takes what is sent

    mutable std::mutex mutex_;  // guards what follows; nothing is called while it is held
    PeerLogin login_;
    std::optional<ShownPassport> shown_;
    std::vector<uint8_t> pushed_;
};

}  // namespace zn
