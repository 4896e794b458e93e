// The media source of a recorder on the network.
//
// The source has a connection of its own. It logs in with the passport that the console got at its
// control login. Then requests and stream packets follow, each after a PK_HDR with the media magic.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include "common/memory/buffer.h"
#include "media/core/model/media.h"
#include "media/records/packet_header.h"

namespace zn {

enum MediaCode : uint32_t {
    kMediaLogin = 0x00000000,
    kMediaInfo = 0x00010000,
    kMediaStreamFormat = 0x00010001,
    kMediaQueryRange = 0x00010002,     // MediaRange
    kMediaStart = 0x00010003,          // MediaRange
    kMediaStop = 0x00010004,           // MediaBits
    kMediaStep = 0x00010006,           // MediaStep
    kMediaGoto = 0x00010007,           // MediaGoto
    kMediaThumbSearch = 0x00010008,    // ThumbSearch
    kMediaThumbRetrieve = 0x00010009,  // ThumbRetrieval
    kMediaAudioStart = 0x0001000A,     // MediaBits
    kMediaAudioStop = 0x0001000B,      // MediaBits
    kMediaPing = 0x08000002,
    kMediaPingAnswer = 0x09000002,
    kMediaStreamData = 0x0A010005,  // u32 stream, STREAMHDR, data, features
};

#pragma pack(push, 1)
struct MediaLogin {
    uint32_t kind;  // shstype
    ZNGUID passport;
};
#pragma pack(pop)
static_assert(sizeof(MediaLogin) == 20);

// One thread reads and writes the socket, another takes frames in batches, a third asks and
// connects.
class MdSrcProxyRemote : public EndlessSource {
 public:
    MdSrcProxyRemote() = default;
    ~MdSrcProxyRemote() override { Close(); }

    void SetHost(const char16_t* host);  // address:port, at most 255 characters

    // Also takes a login that is under way a step further, and closes a connection that has
    // dropped.
    uint32_t State() override;
    int Connect(ZNGUID passport, int64_t timeout_ms) override;
    void Close() override;
    int QueryInfo(MEDINFO* info) override;
    int QueryStreamFmt(int32_t stream, STREAMFMT* format) override;
    int Query(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
              int32_t extra) override;
    int Start(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
              int32_t extra) override;
    int StartAudio(uint64_t channels) override;
    int Stop(uint64_t cameras) override;
    int StopAudio(uint64_t channels) override;
    int Pause(uint64_t) override { return state_ != kConnecting; }
    int Step(uint64_t cameras, int64_t from, int64_t to, strmdir direction, int step,
             int32_t extra) override;
    int GoTo(uint64_t cameras, int64_t time, int64_t other_time, int a, int b) override;

    int WaitStream(int& count) override;
    // Once all cameras of a recorded stream are stopped, gives no more frames of the batch that was
    // taken before: the thread that takes frames may be late, and would take them for frames of the
    // next request.
    int GetStream(int index, int32_t& stream, STREAMHDR*& header) override;
    void ReleaseStream(int) override {}  // a batch stays until the next WaitStream
    void EmptyStream() override;
    bool IsCutOff() override;

    // ---- Only for programs outside the suite
    const char16_t* GetHost() const { return host_; }
    int IsConnected() const { return state_ == kConnected; }
    int IsConnecting() const { return state_ == kConnecting; }

    // For frames that reach this source by another way than its own connection.
    void LockStreamBuf() { stream_lock_.lock(); }
    void UnlockStreamBuf() { stream_lock_.unlock(); }
    void SetStreamBuf(HLBUF buffer);  // takes it over
    void EventStream();
    int ReceivedStreamFromMQ(int32_t stream, const STREAMHDR* header, const uint8_t* data);

 private:
    using Clock = std::chrono::steady_clock;
    struct Frame {
        int32_t stream;
        STREAMHDR* header;
    };

    bool can_ask() const { return sock_ >= 0 && state_ != kConnecting && !ended_; }
    int queue(uint32_t code, const void* body, int length);
    int request(uint32_t code, const void* body, int length, uint64_t cameras = 0);
    bool ask(uint32_t code, const void* body, int length, void* answer, int answer_length);
    // Whether the recorder accepts the login; nothing while its answer is on the way. Does not
    // wait, because consoles call this on the thread of their windows.
    std::optional<bool> log_in();

    void run();
    bool write_packets();
    bool read_packets();
    bool is_line_up();
    enum class Progress { kMore, kWait, kLost };
    Progress read_until(int length);
    Progress read_packet();
    void take_response();
    void take_frame();
    bool has_read_ahead();
    void drop_received();
    void list_frames();

    char16_t host_[256] = {};
    std::atomic<ConnectionState> state_ = kNotConnected;
    std::atomic<int> sock_ = -1;
    std::thread network_;
    std::atomic<bool> quit_ = true;
    std::atomic<bool> ended_ = true;  // the network thread is at its end
    // When all cameras of a recorded stream are stopped, frames are dropped until the recorder has
    // answered that stop: those still on their way must not be taken for frames of the next
    // request.
    std::atomic<int> stops_asked_ = 0, stops_answered_ = 0, stale_until_stop_ = 0;

    // Used only by the network thread.
    LBuf incoming_;  // the packet that is being read
    LBuf sending_;   // packets that are being written
    Clock::time_point heard_;

    std::mutex ask_lock_;  // one question at a time; taken before the locks below
    // Of the locks below, no thread holds two at once.
    std::mutex send_lock_;  // guards outgoing_
    LBuf outgoing_;
    std::mutex response_lock_;  // guards awaited_ and response_
    std::condition_variable responded_;
    uint32_t awaited_ = 0;  // the code of the response, 0 for none
    std::vector<uint8_t> response_;
    std::recursive_mutex stream_lock_;  // guards received_ and received_count_
    std::condition_variable_any arrived_;
    LBuf received_;  // whole stream packets
    int received_count_ = 0;

    std::optional<Clock::time_point> login_until_;  // used only by the thread that connects

    // Used only by the thread that takes frames.
    LBuf batch_;
    std::vector<Frame> frames_;
    int batch_stop_ = 0;  // stale_until_stop_ when the batch was taken
};

}  // namespace zn
