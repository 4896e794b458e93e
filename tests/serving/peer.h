// Somebody else's client: it knows the bytes of the protocol, and none of our packet code. Numbers
// stand here as they do on the wire, on purpose.
#pragma once

#include <cstdint>
#include <cstring>
#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "common/ids/guid.h"

namespace zntest {

struct Bytes : std::vector<uint8_t> {
    using vector::vector;

    Bytes& u8(uint8_t value) { return add(&value, 1); }
    Bytes& u16(uint16_t value) { return add(&value, 2); }
    Bytes& u32(uint32_t value) { return add(&value, 4); }
    Bytes& u64(uint64_t value) { return add(&value, 8); }
    Bytes& add(const Bytes& more) { return add(more.data(), more.size()); }
    Bytes& add(const void* bytes, size_t count);
    Bytes& text(std::u16string text, size_t units);  // padded with zeros to `units`

    template <class T>
    T get(size_t offset) const {
        T value{};
        if (offset + sizeof value <= size()) std::memcpy(&value, data() + offset, sizeof value);
        return value;
    }
    Bytes part(size_t offset, size_t count = SIZE_MAX) const;
    bool holds(const std::u16string& text) const;
};

constexpr uint8_t kControl = 0xBF, kMedia = 0xCF;
constexpr uint32_t kAnswer = 0x01000000, kNotice = 0x08000000, kStream = 0x0A010005;
constexpr uint32_t kNoAnswer = ~0u;

struct Packet {
    uint8_t magic = 0;
    uint32_t code = 0, result = kNoAnswer;
    Bytes body;
};

Bytes packet(uint8_t magic, uint32_t code, const Bytes& body = {});

struct Program {
    uint32_t oem = 2;
    uint16_t project = 2, application = 1;
};
Bytes login_body(const std::u16string& user, const std::u16string& password, Program program = {});

// A picture, a piece of sound or a marker.
struct Streamed {
    // `block` begins with the stream header.
    static Streamed Of(int32_t camera, const Bytes& block);
    bool is_marker() const { return time == 0 && data.size() == 4; }

    int32_t camera;
    bool sound;
    zn::ZNGUID codec;
    int kind, state, direction;
    uint16_t resolution;
    int64_t time;
    Bytes data;
    int feature = 0;  // the type of the first feature
    int64_t feature_value = 0;
};

// The last number of the address that a peer comes from: 1 is local, all others are remote.
constexpr int kLocal = 1, kRemote = 2;

class Peer {
 public:
    Peer(uint16_t port, int from);
    explicit Peer(int socket) : socket_(socket) {}
    Peer(Peer&& other);
    ~Peer();

    bool Send(const Bytes& bytes);
    // The next packet. Nothing when the connection has ended, or is silent for this time.
    std::optional<Packet> Receive(int seconds = 60);
    // Ask and AskMedia send a request and return the next answer. They keep the packets that come
    // before it for WaitFor and NextStreamed.
    Packet Ask(uint32_t code, const Bytes& body = {});
    Packet AskMedia(uint32_t code, const Bytes& body = {});
    std::optional<Packet> WaitFor(uint32_t code);
    std::optional<Streamed> NextStreamed();
    std::deque<Packet> unasked;

    // Both return the recorder's result: 0 when it accepts.
    uint32_t LogIn(const std::u16string& user, const std::u16string& password);
    uint32_t OpenMedia(uint32_t kind, const Bytes& passport);
    Bytes passport;

    // Skips all that the recorder still sends. Returns whether it then ends the connection.
    bool IsDropped();
    int socket() const { return socket_; }

 private:
    bool Read(uint8_t* bytes, size_t count, int seconds);
    Packet Exchange(const Bytes& request);

    int socket_;
    bool closed_ = false;
};

// A program on another PC that the recorder calls.
class Callee {
 public:
    Callee(uint32_t address, uint16_t port);  // port 0: any
    ~Callee();
    uint16_t port() const;
    Peer Accept();

 private:
    int socket_;
};

}  // namespace zntest
