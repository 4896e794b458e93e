#include "media/core/testing/recorder.h"

#include <string.h>

#include "common/sync/threads.h"
#include "media/core/model/requests.h"
#include "media/core/remote/remote_source.h"
#include "net/sockets/socket.h"

namespace zn::test {
namespace {

constexpr int kFrameRoom = 409600;

uint8_t byte_of(int stream, int64_t number) {
    return static_cast<uint8_t>(stream * 37 + number * 101 + 1);
}

bool send_all(int sock, const void* data, int length) {
    const char* bytes = static_cast<const char*>(data);
    while (length > 0) {
        const int sent = sock_send(sock, bytes, length);
        if (sent < 0) return false;
        bytes += sent;
        length -= sent;
    }
    return true;
}

bool send_packet(int sock, uint32_t code, uint32_t result, const std::vector<char>& body) {
    const PK_HDR header{kMediaMagic, 0, sizeof header, static_cast<uint32_t>(body.size()), code,
                        result,      0};
    return send_all(sock, &header, sizeof header) &&
           send_all(sock, body.data(), static_cast<int>(body.size()));
}

// 1 when `length` bytes came, 0 when nothing came, -1 when the connection is over.
int receive(int sock, void* data, int length) {
    for (int got = 0; got < length;) {
        const int n = sock_recv(sock, static_cast<char*>(data) + got, length - got);
        if (n < 0) return -1;
        if (n == 0 && got == 0) return 0;
        got += n;
    }
    return 1;
}

}  // namespace

void fill_frame(STREAMHDR* header, int stream, int64_t number, int length) {
    const int32_t capacity = header->capacity;
    *header = {};
    header->header_size = sizeof *header;
    header->info_size = sizeof(STREAMFMT);
    header->frame_kind = 1;
    header->state = kStrmBlock;
    header->direction = kStrmForward;
    header->time = number;
    header->capacity = capacity;
    header->data_length = length;
    memset(header + 1, byte_of(stream, number), length);
}

bool is_whole(int stream, const STREAMHDR* header) {
    const uint8_t* const data = reinterpret_cast<const uint8_t*>(header + 1);
    const uint8_t expected = byte_of(stream, header->time);
    return data[0] == expected && memcmp(data, data + 1, header->data_length - 1) == 0;
}

Recorder::Recorder(int listen_key) {
    SetListenKey(listen_key);
    LiveSetVideoStreamCount(kCameras);
    LiveSetAudioStreamCount(kMicrophones);
    for (int i = 0; i < kCameras; ++i) LiveCreateStream(i, 0, kStreamVideo);
    for (int i = 0; i < kMicrophones; ++i) LiveCreateStream(kShsAudioStream + i, 0, kStreamAudio);
    network.LiveSetStreamCount(kCameras);
    for (int i = 0; i < kCameras; ++i) network.LiveCreateStream(i, kFrameRoom);

    listener_ = sock_open(0, kSockTcp, 3);
    sock_listen(listener_, 0);
    port_ = sock_port(listener_);
    acceptor_ = std::thread(&Recorder::accept_consoles, this);
}

Recorder::~Recorder() {
    quit_ = true;
    acceptor_.join();
    for (std::thread& connection : connections_) connection.join();
    sock_close(listener_);
    Close();
}

void Recorder::accept_consoles() {
    while (!quit_) {
        SockSet readable;
        readable.add(listener_);
        if (sock_select(&readable, nullptr, nullptr, 100) <= 0) continue;
        const int sock = sock_accept(listener_, 3);
        if (sock >= 0) connections_.emplace_back(&Recorder::serve, this, sock);
    }
}

void Recorder::serve(int sock) {
    SksSession session(&network, sock);
    bool alive = true;
    while (alive && !quit_) {
        SockSet readable;
        readable.add(sock);
        if (sock_select(&readable, nullptr, nullptr, 1) > 0) alive = answer(sock, session);
        for (int i = 0; alive && i < kCameras; ++i) {
            if (session.started >> i & 1) alive = send_newest(sock, session, i);
        }
    }
    sock_close(sock);
}

bool Recorder::answer(int sock, SksSession& session) {
    PK_HDR request;
    std::vector<char> body, reply;
    if (receive(sock, &request, sizeof request) < 0) return false;
    body.resize(request.body_length);
    if (!body.empty() && receive(sock, body.data(), static_cast<int>(body.size())) < 0)
        return false;
    uint32_t result = 0;
    uint64_t cameras = 0;
    if (body.size() >= sizeof cameras) memcpy(&cameras, body.data(), sizeof cameras);
    if (request.code == kMediaLogin) {
        MediaLogin login;
        memcpy(&login, body.data(), sizeof login);
        result = network.PassportCheck(&login.passport) ? 0 : 2;
    } else if (request.code == kMediaInfo) {
        reply.resize(sizeof(MEDINFO));
        network.makeup_mi(reinterpret_cast<MEDINFO*>(reply.data()), kShsLive);
    } else if (request.code == kMediaStart) {
        session.started |= cameras;
    } else if (request.code == kMediaStop) {
        session.started &= ~cameras;
    }
    return send_packet(sock, response_to(request.code), result, reply);
}

bool Recorder::send_newest(int sock, SksSession& session, int camera) {
    std::vector<char> body(sizeof camera);
    memcpy(body.data(), &camera, sizeof camera);
    network.LiveStreamLock(camera);
    const int64_t last = session.sent_times[camera];
    if (const STREAMHDR* const frame = network.LiveStreamAccessNewer(camera, last)) {
        const char* const bytes = reinterpret_cast<const char*>(frame);
        body.insert(body.end(), bytes, bytes + sizeof *frame + frame->data_length);
        session.sent_times[camera] = frame->time;
    }
    network.LiveStreamUnlock(camera);
    return body.size() == sizeof camera || send_packet(sock, kMediaStreamData, 0, body);
}

void Recorder::publish(int64_t number, int frame_length) {
    LiveStreamWork();
    for (int i = 0; i < kCameras; ++i) {
        STREAMHDR* header;
        if (LiveStreamLock(i, header, frame_length, 1)) {
            fill_frame(header, i, number, frame_length);
            LiveStreamUnlock(i);
            LiveStreamUpdate(i);
        }
        network.LiveStreamLock(i);
        fill_frame(network.LiveStreamGetFree(i), i, number, std::min(frame_length, kFrameRoom));
        network.LiveStreamReleaseFree(i, 1);
        network.LiveStreamUnlock(i);
    }
    for (int i = 0; i < kMicrophones; ++i) {
        constexpr int kSamples = 1000;
        constexpr int kLength = sizeof(AudioRecord) + kSamples;
        STREAMHDR* at;
        if (!LiveAudioStreamLock(at, kLength)) continue;
        auto* const record = reinterpret_cast<AudioRecord*>(at);
        record->channel = i;
        fill_frame(&record->header, i, number, kSamples);
        record->header.kind = kStrmAudio;
        LiveAudioStreamUpdate(kLength);
        LiveAudioStreamUnlock();
    }
}

void Recorder::play(int frame_length) {
    ++played_;
    QuerySetQueryBit(~uint64_t{0});
    for (const shstype kind : {kShsQuery, kShsBackup, kShsAdvQuery}) {
        ShsSession& streams = session(kind);
        shsreq code;
        streams.take_request(code);
        for (int n = 0; n < kCameras; ++n) {
            // A kShsAdvQuery session announces one camera at a time. Each round starts with another
            // camera, so that all get their turn.
            const int i = static_cast<int>((played_ + n) % kCameras);
            STREAMHDR* header;
            if (!streams.check(i) || !streams.lock(i, header)) continue;
            fill_frame(header, i, played_, frame_length);
            streams.unlock(i);
            streams.announce(i);
        }
    }
}

}  // namespace zn::test
