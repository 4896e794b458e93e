/*
 * Plays a client over plain TCP sockets: it lays out requests byte by byte, and cuts what comes
 * back into packets by the length in their 20-byte header. A request returns the next answer and
 * puts the packets before it into `unasked`, where WaitFor and NextStreamed look before they read
 * the socket. Answers are not matched to requests by their code, so a test should await one at a
 * time. `closed_` tells an ended connection from a silent one. A Callee listens instead, and hands
 * the connection it accepts to a Peer.
 */
#include "tests/serving/peer.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <utility>

#include "common/ciphers/cipher.h"

namespace zntest {
namespace {

// This is 127.0.0.0. Linux takes the whole 127 network as its own, so peers can call from
// different addresses: kRemote gives 127.0.0.2.
constexpr uint32_t kLoopback = 0x7F000000;

sockaddr_in address_of(uint32_t address, uint16_t port) {
    return {AF_INET, htons(port), {htonl(address)}, {}};
}

int bound_socket(uint32_t address, uint16_t port) {
    const int made = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0), on = 1;
    setsockopt(made, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    // A fixed port may still be held by connections that have just ended, which would make `bind`
    // fail. Port 0 lets the system choose a free one.
    if (port) setsockopt(made, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    const sockaddr_in own = address_of(address, port);
    (void)bind(made, reinterpret_cast<const sockaddr*>(&own), sizeof own);
    return made;
}

// An ended connection counts as readable too. The `recv` that follows then finds the end.
bool is_readable(int socket, int seconds) {
    pollfd awaited{socket, POLLIN, 0};
    return poll(&awaited, 1, seconds * 1000) > 0;
}

Bytes login_field(const std::u16string& text) {
    const Bytes plain = Bytes().text(text, 256);
    Bytes field(528);
    zn::Cipher().Encrypt(0x2000, plain.data(), 512, field.data(), nullptr, 0);
    return field;
}

}  // namespace

Bytes& Bytes::add(const void* bytes, size_t count) {
    resize(size() + count);
    // An empty vector may give a null pointer, which memcpy must not get even for a count of 0.
    if (count) std::memcpy(data() + size() - count, bytes, count);
    return *this;
}

Bytes& Bytes::text(std::u16string text, size_t units) {
    text.resize(units);
    return add(text.data(), 2 * units);
}

// Both ends are clamped: of 10 bytes, part(8, 16) gives 2 and part(12) gives none.
Bytes Bytes::part(size_t offset, size_t count) const {
    offset = std::min(offset, size());
    return Bytes().add(data() + offset, std::min(count, size() - offset));
}

bool Bytes::holds(const std::u16string& text) const {
    return !std::ranges::search(*this, Bytes().text(text, text.size())).empty();
}

// The header is 1 + 1 + 2 + 4 + 4 + 8 = 20 bytes. Receive reads the body's length at 4, the code
// at 8 and, in answers, the result at 12.
Bytes packet(uint8_t magic, uint32_t code, const Bytes& body) {
    return Bytes().u8(magic).u8(0).u16(20).u32(body.size()).u32(code).u64(0).add(body);
}

Bytes login_body(const std::u16string& user, const std::u16string& password, Program program) {
    Bytes body = login_field(user).add(login_field(password));
    body.u8(1).u16(1).u16(3).u32(program.oem).u16(program.project).u16(0).u16(program.application);
    return body;
}

Streamed Streamed::Of(int32_t camera, const Bytes& block) {
    const size_t length = block.get<uint32_t>(68);
    Streamed streamed{.camera = camera,
                      .sound = block.get<int32_t>(4) == 1,
                      .codec = block.get<zn::ZNGUID>(12),
                      .kind = block.get<int16_t>(32),
                      .state = block.get<int32_t>(44),
                      .direction = block.get<int32_t>(48),
                      .resolution = block.get<uint16_t>(28),
                      .time = block.get<int64_t>(56),
                      .data = block.part(80, length)};
    // The features follow the data directly. Without features, `get` reads past the end and gives
    // 0, so `feature` stays 0.
    const Bytes features = block.part(80 + length, block.get<uint32_t>(72));
    streamed.feature = features.get<int32_t>(16);
    streamed.feature_value =
        features.get<int32_t>(12) == 8 ? features.get<int64_t>(20) : features.get<int32_t>(20);
    return streamed;
}

Peer::Peer(uint16_t port, int from) : socket_(bound_socket(kLoopback + from, 0)) {
    const sockaddr_in recorder = address_of(kLoopback + 1, port);
    // After a failed connect, Read returns at once and does not wait for its time to pass.
    closed_ = connect(socket_, reinterpret_cast<const sockaddr*>(&recorder), sizeof recorder) != 0;
}

Peer::Peer(Peer&& other)
    : unasked(std::move(other.unasked)),
      passport(other.passport),
      socket_(std::exchange(other.socket_, -1)),
      closed_(other.closed_) {}

Peer::~Peer() {
    if (socket_ >= 0) close(socket_);
}

bool Peer::Send(const Bytes& bytes) {
    // When the recorder has closed the connection, MSG_NOSIGNAL makes this fail with a result,
    // where SIGPIPE would end the whole test process.
    return send(socket_, bytes.data(), bytes.size(), MSG_NOSIGNAL) == std::ssize(bytes);
}

// The time applies to each wait and not to the sum. Running out of it leaves `closed_` false.
bool Peer::Read(uint8_t* bytes, size_t count, int seconds) {
    while (count > 0) {
        if (closed_ || !is_readable(socket_, seconds)) return false;
        const ssize_t got = recv(socket_, bytes, count, 0);
        closed_ = got <= 0;
        if (closed_) return false;
        bytes += got;
        count -= got;
    }
    return true;
}

std::optional<Packet> Peer::Receive(int seconds) {
    Bytes header(20);
    if (!Read(header.data(), header.size(), seconds)) return {};
    Packet got{header[0], header.get<uint32_t>(8), header.get<uint32_t>(12),
               Bytes(header.get<uint32_t>(4))};
    // The body gets 60 seconds even if the caller gave less, because the rest of a half-read body
    // would be taken for the next header.
    if (!Read(got.body.data(), got.body.size(), 60)) return {};
    return got;
}

Packet Peer::Exchange(const Bytes& request) {
    Send(request);
    while (std::optional<Packet> got = Receive()) {
        // The top byte is 1 in answers, 8 in notices and 10 in streamed blocks: 0x01010003 answers
        // 0x10003.
        if (got->code >> 24 == 1) return *got;
        unasked.push_back(*got);
    }
    return {};
}

Packet Peer::Ask(uint32_t code, const Bytes& body) {
    return Exchange(packet(kControl, code, body));
}

Packet Peer::AskMedia(uint32_t code, const Bytes& body) {
    return Exchange(packet(kMedia, code, body));
}

// Packets with other codes are thrown away on the way, so a test must wait for things in the order
// in which they come.
std::optional<Packet> Peer::WaitFor(uint32_t code) {
    while (!unasked.empty()) {
        Packet kept = std::move(unasked.front());
        unasked.pop_front();
        if (kept.code == code) return kept;
    }
    while (std::optional<Packet> got = Receive()) {
        if (got->code == code) return got;
    }
    return {};
}

std::optional<Streamed> Peer::NextStreamed() {
    const std::optional<Packet> got = WaitFor(kStream);
    if (!got) return {};
    return Streamed::Of(got->body.get<int32_t>(0), got->body.part(4));
}

uint32_t Peer::LogIn(const std::u16string& user, const std::u16string& password) {
    const Packet answer = Ask(0, login_body(user, password));
    passport = answer.body.part(0, 16);
    return answer.result;
}

uint32_t Peer::OpenMedia(uint32_t kind, const Bytes& shown) {
    return AskMedia(0, Bytes().u32(kind).add(shown)).result;
}

// A connection that stays open gives false only after 60 silent seconds.
bool Peer::IsDropped() {
    while (Receive()) {
    }
    return closed_;
}

Callee::Callee(uint32_t address, uint16_t port) : socket_(bound_socket(address, port)) {
    // The socket listens from here on, so the recorder's call succeeds even before the test gets
    // to Accept.
    listen(socket_, 8);
}

Callee::~Callee() { close(socket_); }

uint16_t Callee::port() const {
    sockaddr_in own{};
    socklen_t size = sizeof own;
    getsockname(socket_, reinterpret_cast<sockaddr*>(&own), &size);
    return ntohs(own.sin_port);
}

Peer Callee::Accept() {
    // When nobody calls, the Peer gets socket -1. `poll` ignores it, so Receive waits out its time
    // and returns nothing.
    return Peer(is_readable(socket_, 60) ? accept4(socket_, nullptr, nullptr, SOCK_CLOEXEC) : -1);
}

}  // namespace zntest
