#include "media/core/remote/remote_source.h"

#include <string.h>

#include <chrono>
#include <string_view>

#include "common/sync/threads.h"
#include "media/core/local/shared_objects.h"
#include "media/core/model/requests.h"
#include "net/sockets/lost_line.h"
#include "net/sockets/socket.h"
#include "platform/kernel/make_thread.h"

namespace zn {
namespace {

constexpr std::chrono::milliseconds kResponseWait(6000);
constexpr std::chrono::milliseconds kFrameWait(200);
constexpr int kMostReadAhead = 128 << 20;  // bytes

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
    if (server_type_ == 1) return kConnected;  // its frames come by another way
    if (sock_ < 0) return kNotConnected;
    if (state_ == kConnecting) {
        const int reached = sock_async_stat(sock_);
        const std::optional<bool> admitted = reached == 1 ? log_in() : false;
        if (reached == 0 || !admitted) return kConnecting;
        if (*admitted) {
            state_ = kConnected;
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
    sending_.clear();
    outgoing_.clear();
    drop_received();
    stops_asked_ = stops_answered_ = stale_until_stop_ = 0;
    sock_ = sock_open(0, kSockTcp, 3);
    if (sock_ < 0) return 0;
    if (!sock_connect_async(sock_, host_, timeout_ms)) return Close(), 0;
    quit_ = ended_ = false;
    heard_ = Clock::now();
    login_until_.reset();
    if (!platform::make_thread(network_, [this] { run(); })) return Close(), 0;
    state_ = kConnecting;
    return State() != kNotConnected;
}

void MdSrcProxyRemote::Close() {
    quit_ = true;
    if (network_.joinable()) network_.join();
    ended_ = true;
    if (sock_ >= 0) sock_close(sock_);
    sock_ = -1;
    state_ = kNotConnected;
    started_ = 0;
}

std::optional<bool> MdSrcProxyRemote::log_in() {
    if (!login_until_) {
        {
            const std::lock_guard guard(response_lock_);
            awaited_ = response_to(kMediaLogin);
            response_.clear();
        }
        MediaLogin login{static_cast<uint32_t>(session_kind(GetAttr())), {}};
        GetPassport(&login.passport);
        if (!queue(kMediaLogin, &login, sizeof login)) return false;
        login_until_ = Clock::now() + kResponseWait;
    }
    const std::lock_guard guard(response_lock_);
    if (response_.empty() && !ended_ && Clock::now() < *login_until_) return std::nullopt;
    awaited_ = 0;
    return !response_.empty() && read_header(response_.data()).result == 0;
}

int MdSrcProxyRemote::queue(uint32_t code, const void* body, int length) {
    const PK_HDR header = header_of(code, length);
    const std::lock_guard guard(send_lock_);
    return outgoing_.ensure_max(outgoing_.get_len() + sizeof header + length) &&
           outgoing_.add_mem(&header, sizeof header) && outgoing_.add_mem(body, length);
}

// Sends a question and waits for its answer. take_response passes over other answers. False when no
// answer came, or one that tells a failure or is too short.
bool MdSrcProxyRemote::ask(uint32_t code, const void* body, int length, void* answer,
                           int answer_length) {
    const std::lock_guard one(ask_lock_);
    {
        const std::lock_guard guard(response_lock_);
        awaited_ = response_to(code);
        response_.clear();
    }
    if (!queue(code, body, length)) return false;
    std::unique_lock lock(response_lock_);
    responded_.wait_for(lock, kResponseWait, [&] { return !response_.empty() || ended_; });
    awaited_ = 0;
    if (response_.empty()) return false;
    const PK_HDR header = read_header(response_.data());
    if (header.result != 0 || static_cast<int>(header.body_length) < answer_length) return false;
    if (answer_length > 0) memcpy(answer, response_.data() + sizeof header, answer_length);
    return true;
}

int MdSrcProxyRemote::QueryInfo(MEDINFO* info) {
    return can_ask() && ask(kMediaInfo, nullptr, 0, info, sizeof *info);
}

int MdSrcProxyRemote::QueryStreamFmt(int32_t stream, STREAMFMT* format) {
    return can_ask() && ask(kMediaStreamFormat, &stream, sizeof stream, format, sizeof *format);
}

int MdSrcProxyRemote::request(uint32_t code, const void* body, int length, uint64_t cameras) {
    if (!can_ask()) return 0;
    const uint64_t added =
        cameras & ~started_.fetch_or(cameras);  // before the first frame can come
    if (queue(code, body, length)) return 1;
    started_ &= ~added;
    return 0;
}

int MdSrcProxyRemote::Query(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
                            int32_t extra) {
    const MediaRange range{cameras, from, to, direction, extra};
    return request(kMediaQueryRange, &range, sizeof range);
}

int MdSrcProxyRemote::Start(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
                            int32_t extra) {
    const MediaRange range{cameras, from, to, direction, extra};
    return request(kMediaStart, &range, sizeof range, cameras);
}

int MdSrcProxyRemote::Step(uint64_t cameras, int64_t from, int64_t to, strmdir direction, int step,
                           int32_t extra) {
    const MediaStep step_request{cameras, from, to, direction, step, extra};
    return request(kMediaStep, &step_request, sizeof step_request, cameras);
}

int MdSrcProxyRemote::GoTo(uint64_t cameras, int64_t time, int64_t other_time, int a, int b) {
    const MediaGoto place{cameras, time, other_time, {a, b}};
    return request(kMediaGoto, &place, sizeof place, cameras);
}

int MdSrcProxyRemote::StartAudio(uint64_t channels) {
    return request(kMediaAudioStart, &channels, sizeof channels);
}

int MdSrcProxyRemote::StopAudio(uint64_t channels) {
    return request(kMediaAudioStop, &channels, sizeof channels);
}

int MdSrcProxyRemote::Stop(uint64_t cameras) {
    started_ &= ~cameras;
    if (can_ask()) ++stops_asked_;
    {
        const std::lock_guard guard(stream_lock_);
        if (!started_ && session_kind(GetAttr()) != kShsLive)
            stale_until_stop_ = stops_asked_.load();
        if (!started_) drop_received();  // nobody wants what has come already
    }
    arrived_.notify_all();
    return request(kMediaStop, &cameras, sizeof cameras);
}

void MdSrcProxyRemote::run() {
    while (!quit_ && write_packets() && read_packets()) {
    }
    {
        const std::lock_guard guard(response_lock_);
        ended_ = true;
    }
    responded_.notify_all();
    arrived_.notify_all();
}

bool MdSrcProxyRemote::write_packets() {
    while (!quit_) {
        if (sending_.get_len() == 0) {
            const std::lock_guard guard(send_lock_);
            std::swap(sending_, outgoing_);
        }
        if (sending_.get_len() == 0 || sock_async_stat(sock_) == 0) return true;
        const int sent = sock_send(sock_, sending_.get_ptr(), sending_.get_len());
        if (sent < 0) return false;
        if (sent == 0) return true;
        sending_.shift_mem(sent);
    }
    return true;
}

// Reads one packet, if it comes within a short wait, so that requests can go out between two
// frames. False when the connection is over.
bool MdSrcProxyRemote::read_packets() {
    if (has_read_ahead()) {  // what is not taken waits in the socket, not in memory
        thr_sleep_ms(10);
        return true;
    }
    SockSet readable;
    readable.add(sock_);
    if (sock_select(&readable, nullptr, nullptr, 10) <= 0)
        return state_ != kConnected || is_line_up();
    if (sock_async_stat(sock_) == 0) return true;
    heard_ = Clock::now();
    return read_packet() != Progress::kLost;
}

// Whether the recorder's system still answers; looked at only in a live session, and otherwise
// true. While the network loses all packets, that system sends them again at longer and longer
// intervals (TCP), so live pictures can stay away long after the network is back. So after some
// silence the console asks something, and drops a connection on which nothing is answered. It can
// then connect anew.
bool MdSrcProxyRemote::is_line_up() {
    constexpr auto kQuiet = std::chrono::seconds(4);
    constexpr uint32_t kLost = 8000;  // ms
    if (session_kind(GetAttr()) != kShsLive) return true;
    if (Clock::now() - heard_ > kQuiet) {
        heard_ = Clock::now();
        queue(kMediaInfo, nullptr, 0);
    }
    return !sock_is_lost(sock_, kLost);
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
    const PK_HDR header = read_header(incoming_.get_ptr());
    if (header.code == response_to(kMediaStop) && header.result == 0) ++stops_answered_;
    const std::lock_guard guard(response_lock_);
    if (header.code != awaited_) return;
    response_.assign(incoming_.get_ptr(), incoming_.get_ptr() + incoming_.get_len());
    responded_.notify_all();
}

void MdSrcProxyRemote::take_frame() {
    const std::lock_guard guard(stream_lock_);
    if (stops_answered_ < stale_until_stop_) return;
    if (received_.get_len() == 0) {
        std::swap(received_, incoming_);  // no copy while the console keeps up
    } else if (!received_.add_mem(incoming_.get_ptr(), incoming_.get_len(), received_.get_len())) {
        return;
    }
    ++received_count_;
    arrived_.notify_all();
}

bool MdSrcProxyRemote::has_read_ahead() {
    const std::lock_guard guard(stream_lock_);
    return received_count_ >= GetMaxStreamCount() || received_.get_len() >= kMostReadAhead;
}

void MdSrcProxyRemote::drop_received() {
    const std::lock_guard guard(stream_lock_);
    received_.clear();
    received_count_ = 0;
}

int MdSrcProxyRemote::WaitStream(int& count) {
    count = 0;
    frames_.clear();
    {
        std::unique_lock lock(stream_lock_);
        // The stream thread waits here. A stop of all cameras wakes it at once, because the console
        // then waits until this thread has ended its pass.
        arrived_.wait_for(lock, kFrameWait, [&] {
            const bool stopped = stops_asked_ > 0 && !started_;
            return received_.get_len() > 0 || stopped || (ended_ && server_type_ != 1);
        });
        std::swap(received_, batch_);
        received_.clear();
        received_count_ = 0;
        batch_stop_ = stale_until_stop_;
    }
    list_frames();
    count = static_cast<int>(frames_.size());
    return count != 0;
}

// Lists the frames of the batch, without packets whose lengths do not fit.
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
    if (batch_stop_ != stale_until_stop_) return 0;
    stream = frames_[index].stream;
    header = frames_[index].header;
    return 1;
}

void MdSrcProxyRemote::EmptyStream() {
    drop_received();
    batch_.clear();
    frames_.clear();
}

bool MdSrcProxyRemote::IsCutOff() {
    const std::lock_guard guard(stream_lock_);
    return ended_ && server_type_ != 1 && received_.get_len() == 0;
}

void MdSrcProxyRemote::SetStreamBuf(HLBUF buffer) {
    const std::unique_ptr<LBuf> given(buffer);
    const std::lock_guard guard(stream_lock_);
    received_ = given ? std::move(*given) : LBuf();
}

void MdSrcProxyRemote::EventStream() { arrived_.notify_all(); }

int MdSrcProxyRemote::ReceivedStreamFromMQ(int32_t stream, const STREAMHDR* header,
                                           const uint8_t* data) {
    const int length = header->data_length;
    if (length < 0) return 0;
    const PK_HDR packet = header_of(0, int{sizeof(StreamBody)} + length);
    StreamBody body{static_cast<uint32_t>(stream), *header};
    body.header.features_length = 0;  // the caller passes no features
    const std::lock_guard guard(stream_lock_);
    received_.clear();
    if (!received_.ensure_max(sizeof packet + sizeof body + length)) return 0;
    received_.add_mem(&packet, sizeof packet);
    received_.add_mem(&body, sizeof body);
    received_.add_mem(data, length);
    arrived_.notify_all();
    return 1;
}

}  // namespace zn
