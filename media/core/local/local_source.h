// The media source of the recorder on this PC.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "media/core/local/shs_client.h"

namespace zn {

// Sends requests from a thread of its own, so that a console need not wait until the recorder takes
// them. One thread takes frames, while others may ask, close and connect anew.
class MdSrcProxyLocal : public EndlessSource {
 public:
    MdSrcProxyLocal();
    ~MdSrcProxyLocal() override;

    void SetKey(int listen_key) { listen_key_ = listen_key; }

    uint32_t State() override { return client_.IsConnected() ? kConnected : kNotConnected; }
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
    int Pause(uint64_t) override { return 1; }
    int Step(uint64_t cameras, int64_t from, int64_t to, strmdir direction, int step,
             int32_t extra) override;
    int GoTo(uint64_t cameras, int64_t time, int64_t other_time, int a, int b) override;

    int WaitStream(int& count) override;
    // Gives no frame of a batch that was taken before the last stop of all cameras, because a late
    // reader would take it for a frame of the next request.
    int GetStream(int index, int32_t& stream, STREAMHDR*& header) override;
    void ReleaseStream(int index) override;
    void EmptyStream() override;
    bool IsCutOff() override;

 private:
    struct Request {
        shsreq code;
        bool stops_all;
        uint8_t parameters[sizeof SHSSBLK::parameters];
    };
    // A new frame of a camera, or a record of sound that begins at `offset` in sound_.
    struct Entry {
        int32_t stream;
        bool audio;
        int offset;
    };

    // Also notes the cameras as started.
    template <class Record>
    int queue(shsreq code, const Record& record, uint64_t cameras = 0);
    template <class Record>
    void add(shsreq code, const Record& record, bool stops_all);  // the caller has the lock
    void send_requests();
    bool send(const Request& request);
    void take_sound(int audio_index, int records);
    bool is_stop_pending();
    bool takes_news() const;
    uint64_t new_live_frames();

    std::atomic<int> listen_key_ = kDefaultListenKey;
    ShsClient client_;

    std::mutex mutex_;  // guards what follows
    std::condition_variable queued_;
    std::deque<Request> requests_;
    int stops_ = 0;           // stops of all cameras that the recorder may not have taken yet
    bool has_asked_ = false;  // whether anything was asked for on this connection
    bool quit_ = false;
    std::thread sender_;

    std::atomic<int> stops_made_ = 0;                    // stops of all cameras so far
    std::atomic<uint64_t> heard_ = 0;                    // channels that were asked for
    std::atomic<int64_t> taken_[kShsVideoStreams] = {};  // times of the live frames taken last

    // Used only by the thread that takes frames.
    std::chrono::steady_clock::time_point last_look_;  // for live frames
    std::vector<Entry> entries_;
    int stops_before_entries_ = 0;
    std::vector<char> sound_;  // a copy: another console may have the buffer filled again
};

}  // namespace zn
