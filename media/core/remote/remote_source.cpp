#include "media/core/remote/remote_source.h"

#include <string.h>

#include <chrono>
#include <string_view>

#include "common/sync/threads.h"
#include "media/core/local/shared_objects.h"
#include "media/core/model/requests.h"
#include "net/sockets/socket.h"

namespace zn {
namespace {

constexpr std::chrono::milliseconds kResponseWait(6000);
constexpr std::chrono::milliseconds kFrameWait(200);

PK_HDR header_of(uint32_t code, int length) {
    return {.magic = kMediaMagic,
            .zero = 0,
            .header_length = sizeof(PK_HDR),
            .body_length = static_cast<uint32_t>(length),
            .code = code,
            .result = 0,
            .last = 0};
}

PK_HDR read_header(const uint8_t* bytes) {
    PK_HDR header;
    memcpy(&header, bytes, sizeof header);
    return header;
}

#pragma pack(push, 1)
struct StreamBody {
    uint32_t stream;
    STREAMHDR header;
};
#pragma pack(pop)

}  // namespace

void MdSrcProxyRemote::SetHost(const char16_t* host) {
    host_[std::u16string_view(host).copy(host_, std::size(host_) - 1)] = 0;
}

uint32_t MdSrcProxyRemote::State() {
    if (server_type_ == 1) return 2;  // reached by another road
    if (sock_ < 0) return 0;
    if (state_ == 1) {
        const int reached = sock_async_stat(sock_);
        if (reached == 0) return 1;
        if (reached == 1 && log_in()) {
            state_ = 2;
        } else {
            Close();
        }
    } else if (ended_) {
        Close();
    }
    return state_;
}

int MdSrcProxyRemote::Connect(ZNGUID passport, int64_t timeout_ms) {
    SetPassport(&passport);
    Close();
    incoming_.clear();
    outgoing_.clear();
    response_.clear();
    EmptyStream();
    sock_ = sock_open(0, kSockTcp, 3);
    if (sock_ < 0) return 0;
    if (!sock_connect_async(sock_, host_, timeout_ms)) return Close(), 0;
    quit_ = ended_ = false;
    network_ = std::thread(&MdSrcProxyRemote::run, this);
    state_ = 1;
    return State() != 0;
}

void MdSrcProxyRemote::Close() {
    quit_ = true;
    if (network_.joinable()) network_.join();
    ended_ = true;
    if (sock_ >= 0) sock_close(sock_);
    sock_ = -1;
    state_ = 0;
}

bool MdSrcProxyRemote::log_in() {
    MediaLogin login{static_cast<uint32_t>(session_kind(GetAttr())), {}};
    GetPassport(&login.passport);
    uint32_t result = 1;
    return queue(kMediaLogin, &login, sizeof login) &&
           wait_response(response_to(kMediaLogin), nullptr, 0, &result) && result == 0;
}

int MdSrcProxyRemote::queue(uint32_t code, const void* body, int length) {
    const PK_HDR header = header_of(code, length);
    const std::lock_guard guard(send_lock_);
    return outgoing_.add_mem(&header, sizeof header) &&
           (length == 0 || outgoing_.add_mem(body, length));
}

// Answers to requests that nobody waits for come in between: they are passed over.
bool MdSrcProxyRemote::wait_response(uint32_t code, void* body, int length, uint32_t* result) {
    const auto end = std::chrono::steady_clock::now() + kResponseWait;
    std::unique_lock lock(response_lock_);
    for (;;) {
        if (!responded_.wait_until(lock, end, [&] { return !response_.empty() || ended_; }))
            return false;
        if (response_.empty()) return false;  // the line has dropped
        const std::vector<uint8_t> response = std::move(response_);
        response_.clear();
        const PK_HDR header = read_header(response.data());
        if (header.code != code) continue;
        if (static_cast<int>(header.body_length) < length) return false;
        if (length > 0) memcpy(body, response.data() + sizeof header, length);
        if (result) *result = header.result;
        return true;
    }
}

int MdSrcProxyRemote::QueryInfo(MEDINFO* info) {
    return can_ask() && queue(kMediaInfo, nullptr, 0) &&
           wait_response(response_to(kMediaInfo), info, sizeof *info);
}

int MdSrcProxyRemote::QueryStreamFmt(int32_t stream, STREAMFMT* format) {
    return can_ask() && queue(kMediaStreamFormat, &stream, sizeof stream) &&
           wait_response(response_to(kMediaStreamFormat), format, sizeof *format);
}

int MdSrcProxyRemote::ask_and_start(uint32_t code, const void* body, int length, uint64_t cameras) {
    if (!can_ask() || !queue(code, body, length)) return 0;
    started_ |= cameras;
    return 1;
}

int MdSrcProxyRemote::Query(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
                            int32_t extra) {
    const MediaRange range{cameras, from, to, direction, extra};
    return ask_and_start(kMediaQueryRange, &range, sizeof range, 0);
}

int MdSrcProxyRemote::Start(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
                            int32_t extra) {
    const MediaRange range{cameras, from, to, direction, extra};
    return ask_and_start(kMediaStart, &range, sizeof range, cameras);
}

int MdSrcProxyRemote::Step(uint64_t cameras, int64_t from, int64_t to, strmdir direction, int step,
                           int32_t extra) {
    const MediaStep request{cameras, from, to, direction, step, extra};
    return ask_and_start(kMediaStep, &request, sizeof request, cameras);
}

int MdSrcProxyRemote::GoTo(uint64_t cameras, int64_t time, int64_t other_time, int a, int b) {
    const MediaGoto request{cameras, time, other_time, {a, b}};
    return ask_and_start(kMediaGoto, &request, sizeof request, cameras);
}

int MdSrcProxyRemote::StartAudio(uint64_t channels) {
    return ask_and_start(kMediaAudioStart, &channels, sizeof channels, 0);
}

int MdSrcProxyRemote::StopAudio(uint64_t channels) {
    return ask_and_start(kMediaAudioStop, &channels, sizeof channels, 0);
}

int MdSrcProxyRemote::Stop(uint64_t cameras) {
    if (!can_ask()) return 0;
    if (!(started_ & ~cameras)) {  // nobody wants what has come already
        const std::lock_guard guard(stream_lock_);
        received_.clear();
        received_count_ = 0;
    }
    const int queued = queue(kMediaStop, &cameras, sizeof cameras);
    started_ &= ~cameras;
    return queued;
}

void MdSrcProxyRemote::run() {
    while (!quit_ && write_packets() && read_packets()) {
    }
    {
        const std::lock_guard guard(response_lock_);
        ended_ = true;
    }
    responded_.notify_all();
    notify_frames();
}

bool MdSrcProxyRemote::write_packets() {
    const std::lock_guard guard(send_lock_);
    while (outgoing_.get_len() > 0 && !quit_) {
        if (sock_async_stat(sock_) == 0) return true;  // not connected yet
        const int sent = sock_send(sock_, outgoing_.get_ptr(), outgoing_.get_len());
        if (sent < 0) return false;
        if (sent == 0) return true;
        outgoing_.shift_mem(sent);
    }
    return true;
}

// One packet, if it comes within a short wait: requests must go out between two frames. False when
// the connection is over.
bool MdSrcProxyRemote::read_packets() {
    if (has_read_ahead()) {  // what is not taken waits in the socket, not in memory
        thr_sleep_ms(10);
        return true;
    }
    SockSet readable;
    readable.add(sock_);
    if (sock_select(&readable, nullptr, nullptr, 10) <= 0 || sock_async_stat(sock_) == 0)
        return true;
    return read_packet() != Progress::kLost;
}

MdSrcProxyRemote::Progress MdSrcProxyRemote::read_until(int length) {
    if (!incoming_.ensure_max(length)) return Progress::kLost;
    while (incoming_.get_len() < length) {
        if (quit_) return Progress::kLost;
        const int got = sock_recv(sock_, incoming_.get_ptr() + incoming_.get_len(),
                                  length - incoming_.get_len());
        if (got < 0) return Progress::kLost;
        if (got == 0) return Progress::kWait;  // the rest comes later
        incoming_.add_len(got);
    }
    return Progress::kMore;
}

MdSrcProxyRemote::Progress MdSrcProxyRemote::read_packet() {
    Progress progress = read_until(sizeof(PK_HDR));
    if (progress != Progress::kMore) return progress;
    const PK_HDR header = read_header(incoming_.get_ptr());
    if (header.magic != kMediaMagic || header.header_length != sizeof header ||
        header.body_length > kLargestBody) {
        incoming_.clear();  // try with the bytes that follow
        return Progress::kMore;
    }
    const uint32_t kind = header.code >> 24 & 0xF;
    if (kind != kPacketResponse && header.code != kMediaPing && header.code != kMediaStreamData) {
        return Progress::kLost;
    }
    progress = read_until(sizeof header + header.body_length);
    if (progress != Progress::kMore) return progress;
    if (kind == kPacketResponse) {
        take_response();
    } else if (header.code == kMediaStreamData) {
        take_frame();
    } else if (!queue(kMediaPingAnswer, nullptr, 0) || !write_packets()) {
        return Progress::kLost;
    }
    incoming_.clear();
    return Progress::kMore;
}

void MdSrcProxyRemote::take_response() {
    {
        const std::lock_guard guard(response_lock_);
        response_.assign(incoming_.get_ptr(), incoming_.get_ptr() + incoming_.get_len());
    }
    responded_.notify_all();
}

void MdSrcProxyRemote::take_frame() {
    {
        const std::lock_guard guard(stream_lock_);
        if (received_.get_len() == 0) {
            std::swap(received_, incoming_);  // no copy while the console keeps up
        } else if (!received_.add_mem(incoming_.get_ptr(), incoming_.get_len(),
                                      received_.get_len())) {
            return;
        }
        ++received_count_;
    }
    notify_frames();
}

bool MdSrcProxyRemote::has_read_ahead() {
    const std::lock_guard guard(stream_lock_);
    return received_count_ >= GetMaxStreamCount();
}

void MdSrcProxyRemote::notify_frames() { arrived_.notify_all(); }

int MdSrcProxyRemote::WaitStream(int& count) {
    count = 0;
    frames_.clear();
    {
        std::unique_lock lock(stream_lock_);
        arrived_.wait_for(lock, kFrameWait,
                          [&] { return received_.get_len() > 0 || (ended_ && server_type_ != 1); });
        std::swap(received_, batch_);
        received_.clear();
        received_count_ = 0;
    }
    list_frames();
    count = static_cast<int>(frames_.size());
    return count != 0;
}

// A packet whose lengths do not fit is passed over.
void MdSrcProxyRemote::list_frames() {
    int position = 0;
    while (position + int{sizeof(PK_HDR)} <= batch_.get_len()) {
        const PK_HDR header = read_header(batch_.get_ptr() + position);
        position += sizeof header;
        const int64_t length = header.body_length;
        if (length > batch_.get_len() - position) break;
        auto* const body = reinterpret_cast<StreamBody*>(batch_.get_ptr() + position);
        if (length >= int64_t{sizeof(StreamBody)} &&
            frame_fits(body->header, length - int64_t{sizeof body->stream})) {
            frames_.push_back({static_cast<int32_t>(body->stream), &body->header});
        }
        position += static_cast<int>(length);
    }
    if (frames_.empty()) batch_.clear();
}

int MdSrcProxyRemote::GetStream(int index, int32_t& stream, STREAMHDR*& header) {
    if (index < 0 || index >= static_cast<int>(frames_.size())) return 0;
    stream = frames_[index].stream;
    header = frames_[index].header;
    return 1;
}

void MdSrcProxyRemote::EmptyStream() {
    const std::lock_guard guard(stream_lock_);
    received_.clear();
    received_count_ = 0;
    batch_.clear();
    frames_.clear();
}

void MdSrcProxyRemote::SetStreamBuf(HLBUF buffer) {
    const std::lock_guard guard(stream_lock_);
    received_ = std::move(*buffer);
    lbuf_destroy(buffer);
}

void MdSrcProxyRemote::EventStream() { notify_frames(); }

int MdSrcProxyRemote::ReceivedStreamFromMQ(int32_t stream, const STREAMHDR* header,
                                           const uint8_t* data) {
    const int length = header->data_length;
    if (length < 0) return 0;
    {
        const std::lock_guard guard(stream_lock_);
        const PK_HDR packet = header_of(0, int{sizeof(StreamBody)} + length);
        STREAMHDR alone = *header;  // its features do not come along
        alone.features_length = 0;
        received_.clear();
        if (!received_.add_mem(&packet, sizeof packet) ||
            !received_.add_mem(&stream, sizeof stream) ||
            !received_.add_mem(&alone, sizeof alone) || !received_.add_mem(data, length)) {
            received_.clear();
            return 0;
        }
    }
    notify_frames();
    return 1;
}

}  // namespace zn
