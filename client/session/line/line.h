// One TCP connection that carries packets, whatever their form. Senders only queue; a receiver
// thread (receivers.h) writes, reads and tells the line's user. It never waits for one peer, so a
// host that is dead or slow holds up nobody else.
#pragma once

#include <poll.h>

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <memory>
#include <optional>

#include "net/sockets/socket.h"
#include "services/packets/fields.h"

namespace zn {

class Receiver;

enum class LineEnd { kClosed, kNeverConnected, kLost };

// The receiver thread calls these functions, and holds no lock meanwhile. on_end is the last call.
class LineUser {
 public:
    virtual size_t header_size() const = 0;
    // Returns nothing for an invalid header, after which the connection is ended.
    virtual std::optional<size_t> body_length(PacketView header) const = 0;
    virtual void on_packet(PacketView header, PacketView body) = 0;
    virtual void on_idle() {}
    virtual void on_end(LineEnd end) = 0;

 protected:
    ~LineUser() = default;
};

class Line : public std::enable_shared_from_this<Line> {
 public:
    using Clock = std::chrono::steady_clock;
    // kFailed: the peer was not reached, or there was no thread for the line.
    enum class Stage { kConnecting, kOpen, kFailed, kEnded };

    // Begins to connect; null when that fails at once.
    static std::shared_ptr<Line> connect(const SockAddr& address, int64_t timeout_ms,
                                         LineUser& user);
    // Owns the socket. Without `connect_ms`, it is connected already; otherwise it has that long to
    // connect.
    Line(int socket, LineUser& user, std::optional<int64_t> connect_ms);
    ~Line();
    bool start();  // false when there is no thread for it

    Stage stage() const { return stage_; }
    // Queues the packet; false when the line has ended or is being closed. A close drops the
    // packets that still wait, except those that must arrive.
    bool send(PacketBytes packet, bool must_arrive = false);
    // Closes the line, and waits until the user is called no more. The receiver thread cannot wait
    // for itself: it gets false, and the line ends soon after.
    bool close();

    // --- For the receiver thread
    pollfd wanted();
    Clock::time_point deadline();
    // Reads and writes what is possible without waiting; false when the line is over.
    bool serve(short events);
    void end();
    void let_go();

 private:
    struct Outgoing {
        PacketBytes bytes;
        size_t sent;
        bool must_arrive;
    };

    bool follow_connect();
    void opened();
    Outgoing* next_packet();
    bool write();
    bool read();
    bool hand_out_packets();
    bool is_closing();
    bool is_flushed();

    const int socket_;
    LineUser& user_;
    std::atomic<Stage> stage_ = Stage::kConnecting;

    // Used only by the receiver thread.
    Clock::time_point connect_deadline_, last_activity_, last_byte_;
    PacketBytes inbox_;
    bool owes_delivery_ = false;  // a written packet that must arrive may not be acknowledged yet

    std::mutex mutex_;  // guards the rest
    std::shared_ptr<Receiver> receiver_;
    std::condition_variable released_changed_;
    std::deque<Outgoing> queue_;
    std::optional<Clock::time_point> close_deadline_;
    bool released_ = false;
};

}  // namespace zn
