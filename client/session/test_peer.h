// For tests of sessions. Peer is a recorder for which the test reads and writes every packet.
// Console is a session that keeps what its callbacks receive.
#pragma once

#include <gtest/gtest.h>

#include <atomic>
#include <condition_variable>
#include <deque>
#include <thread>
#include <utility>

#include "client/session/session.h"
#include "net/sockets/socket.h"
#include "platform/testing/eventually.h"

namespace zntest {

using namespace zn;

constexpr std::chrono::seconds kPatience{60};

template <class... Field>
PacketBytes bytes_of(Field... field) {
    PacketBytes bytes;
    Fields::writer(bytes)(field...);
    return bytes;
}

struct Packet {
    uint32_t code = 0, result = 0;
    PacketBytes body;

    template <class Body>
    Body as() const {
        return read_body<Body>(body).value();
    }
};

// A session whose callbacks take everything that comes.
class Console : public ZnSession {
 public:
    explicit Console(uint32_t type) {
        SetType(type);
        SetCbFunc(kSessionResponse, [](const ipkey&, Param record, Param self) {
            return of(self).take(reinterpret_cast<tagRspSpk*>(record));
        });
        SetCbFunc(kSessionEnded, [](const ipkey&, Param, Param self) { return ++of(self).ends; });
    }
    ~Console() override { Close(); }

    Packet next() {
        std::unique_lock lock(mutex_);
        if (!arrived_.wait_for(lock, kPatience, [&] { return !packets_.empty(); })) {
            ADD_FAILURE() << "nothing arrives";
            return {};
        }
        Packet first = std::move(packets_.front());
        packets_.pop_front();
        return first;
    }
    // The next packet with this code. Passes over others.
    Packet next(uint32_t code) {
        for (;;) {
            Packet packet = next();
            if (packet.code == code || !packet.code) return packet;
        }
    }

    std::atomic<int> ends = 0;
    std::atomic<std::thread::id> receiver;

 private:
    static Console& of(Param self) {
        return *static_cast<Console*>(reinterpret_cast<ZnSession*>(self));
    }

    int take(tagRspSpk* record) {
        receiver = std::this_thread::get_id();
        const std::lock_guard guard(mutex_);
        packets_.push_back(
            {record->code, record->result, {record->body, record->body + record->length}});
        arrived_.notify_all();
        return RemSpk(record, 1);
    }

    std::mutex mutex_;  // guards the packets
    std::condition_variable arrived_;
    std::deque<Packet> packets_;
};

class Peer {
 public:
    Peer() { sock_listen(listener_, 0); }
    ~Peer() {
        hang_up();
        sock_close(listener_);
    }

    std::u16string address() const {
        return platform::format(u"127.0.0.1:%u", sock_port(listener_));
    }
    void accept() {
        hang_up();
        socket_ = sock_accept(listener_, 0);
    }
    void connect(ZnSession& session) {
        ASSERT_TRUE(ConnectDvrSvr(&session, address().c_str()));
        accept();
        ASSERT_TRUE(eventually([&] { return session.State() == kConnected; }));
    }
    void hang_up() { sock_close(std::exchange(socket_, -1)); }

    void write(PacketView bytes) const {
        for (int sent = 0; sent >= 0 && !bytes.empty();) {
            sent = sock_send(socket_, bytes.data(), bytes.size());
            if (sent > 0) bytes = bytes.subspan(sent);
        }
    }
    // Gives fewer bytes when the other end has closed, or has not sent them within kPatience.
    PacketBytes read(size_t count) const {
        PacketBytes bytes(count);
        size_t filled = 0;
        const auto end = std::chrono::steady_clock::now() + kPatience;
        for (int got = 0; got >= 0 && filled < count && std::chrono::steady_clock::now() < end;) {
            got = sock_recv(socket_, &bytes[filled], count - filled);
            if (got > 0) filled += got;
        }
        bytes.resize(filled);
        return bytes;
    }

    // Reads a request, as a recorder of ours does.
    Packet request() const {
        const auto header = read_body<PK_HDR>(read(sizeof(PK_HDR)));
        return header ? Packet{header->code, 0, read(header->body_length)} : Packet{~0u, 0, {}};
    }
    void answer(uint32_t request, const PacketBytes& body = {}, uint32_t result = 0) const {
        write(make_packet(response_to(request), body, result));
    }

 private:
    const int listener_ = sock_open(0, kSockTcp, 0);
    int socket_ = -1;
};

// ZN_FUZZ sets the rounds for a long run.
inline long fuzz_rounds(long usual) {
    const char* setting = getenv("ZN_FUZZ");
    return setting ? atol(setting) : usual;
}

}  // namespace zntest
