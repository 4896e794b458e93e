// The receiving side of the sources that make their blocks inside the console: a thread of the
// source queues them, and the media process takes all that have gathered at once. The two sides
// swap buffers, so a block that was handed out is never written to.
#pragma once

#include <chrono>
#include <condition_variable>
#include <vector>

#include "media/core/model/media.h"

namespace zn {

class QueuedSource : public EndlessSource {
 public:
    int QueryInfo(MEDINFO*) override { return 1; }
    int QueryStreamFmt(int32_t, STREAMFMT*) override { return 1; }

    // The blocks are good until the next WaitStream.
    int WaitStream(int& count) override;
    int GetStream(int index, int32_t& stream, STREAMHDR*& header) override;
    void ReleaseStream(int) override {}
    void EmptyStream() override;

 protected:
    // The queue is full when it holds `blocks` blocks, or more than `bytes` bytes. WaitStream waits
    // for a block, at most for `patience`.
    struct Room {
        size_t bytes = 3'000'000;
        size_t blocks = SIZE_MAX;
        std::chrono::milliseconds patience{50};
    };
    QueuedSource() = default;
    explicit QueuedSource(const Room& room) : room_(room) {}

    // Blocks belong to a run, such as one play. A new run ends the previous one, which can queue no
    // more blocks and stops waiting for room.
    using Run = uint64_t;
    Run begin_run();

    // Waits for room. Returns false when the run is over. `data` holds the block's data and, right
    // after it, the block's feature items (see stream_header.h).
    bool push(Run run, int32_t stream, const STREAMHDR& header, const uint8_t* data);
    // For blocks that come whether there is room or not.
    void push_now(int32_t stream, const STREAMHDR& header, const uint8_t* data);
    bool has_room();
    size_t queued_bytes();

 private:
    struct Batch {
        struct Block {
            int32_t stream;
            size_t offset;
        };
        std::vector<uint8_t> bytes;
        std::vector<Block> blocks;
        void clear() { bytes.clear(), blocks.clear(); }
    };

    bool is_full() const;
    void append(int32_t stream, const STREAMHDR& header, const uint8_t* data);

    const Room room_{};
    std::mutex mutex_;  // guards the rest
    std::condition_variable changed_;
    Batch filling_, handed_out_;
    Run run_ = 0;
};

// Tells that nothing more will come; its data is kEndMarkerData.
STREAMHDR end_marker(strmdir direction);
constexpr uint8_t kEndMarkerData[4] = {0xFF, 0xFF, 0xFF, 0xFF};

}  // namespace zn
