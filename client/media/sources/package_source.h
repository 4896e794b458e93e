// The source of a package, for its viewer. A thread of its own reads ahead, from the first block or
// from the frame that was asked for, as fast as the media process takes the blocks; then comes an
// end marker. The times of a request are not used.
#pragma once

#include <thread>

#include "client/media/backup/package/package_reader.h"
#include "client/media/sources/queued_source.h"
#include "platform/windows/window.h"

namespace zn {

class MdSrcProxySfx final : public QueuedSource {
 public:
    MdSrcProxySfx();
    ~MdSrcProxySfx() override { Close(); }

    // --- For the viewer's own thread
    // Ends a play. A file that is no package has no frames; one that cannot be opened changes
    // nothing.
    void SetSfxPath(const char16_t* path);
    void GetSfxTimeRange(utime& start, utime& last_frame) const;
    bool is_damaged() const { return package_->is_damaged(); }  // as far as it has been read
    uint64_t GetCambit() const { return package_->info().cameras; }
    int32_t GetCamID() const { return camera_; }           // the lowest camera; -1 for none
    uint16_t GetVidRslFmt() const { return resolution_; }  // of the last picture that was read
    void SetParentWndHandle(platform::HWND) {}             // the source has nothing to tell it

    const tagSfxIdx* GetSfxInxItem(int32_t position) const;  // null outside the index
    // FindSfxInxByID and FindSfxTimeById count frames from the first one in the package. All other
    // functions count from the first one at the start time or later: the frames before only lead up
    // to it.
    int32_t FindSfxInxByID(uint32_t frame) const { return package_->key_frame_of(frame); }
    // The time of the key frame before the one that `frame` needs. Example: of the key frames 0, 10
    // and 20, frame 25 needs 20, so this returns the time of frame 10. For the frames 1 to 19, it
    // returns the time of frame 0. For frame 0 itself, it returns 0 instead of a time.
    utime FindSfxTimeById(int32_t frame) const;

    // A frame's time, and the frame of a time or the next one after it.
    utime TimeOf(int32_t frame) const;
    int32_t FrameAt(utime time) const;

    // Frames are counted from the start time on. SetCurFrame makes reading go on at a frame:
    // backwards at the frame itself, forwards at the key frame that it needs. With 0, reading goes
    // on where it is.
    uint32_t GetTotalFrame() override { return package_->info().counted_frames; }
    uint32_t SetCurFrame(int frame) override { return wanted_frame_ = frame; }
    int64_t SetPlayTime(int64_t time) override { return play_time_ = time; }

    // --- For the media functions
    uint32_t State() override { return kConnected; }
    int Connect(ZNGUID passport, int64_t timeout_ms) override;
    void Close() override;
    // Does nothing when it was started already.
    int Start(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
              int32_t extra) override;
    int Stop(uint64_t cameras) override;
    int Pause(uint64_t cameras) override;
    int StartAudio(uint64_t) override { return with_sound_ = true; }
    int StopAudio(uint64_t) override { return with_sound_ = false, 1; }
    int Query(uint64_t, int64_t, int64_t, strmdir, int32_t) override { return 1; }
    int Step(uint64_t, int64_t, int64_t, strmdir, int, int32_t) override { return 1; }
    int GoTo(uint64_t, int64_t, int64_t, int, int) override { return 1; }
    void SetSvrType(uint32_t) override {}

    int WaitStream(int& count) override;

 private:
    using Block = std::optional<PackageReader::Block>;

    void onReadSfx(Run run, strmdir direction);
    int64_t number_of(int32_t frame) const;
    template <class Matches>
    Block find_picture(int key, Matches matches) const;
    Block find_frame(int32_t frame, strmdir direction);
    bool deliver(Run run, const PackageReader::Block& block, strmdir direction);
    void end_reading();

    // These three are set only while no reader thread runs.
    std::unique_ptr<PackageReader> package_;
    bool has_file_ = false;
    int32_t camera_ = -1;
    std::vector<uint8_t> data_;  // used only by the reader thread

    std::atomic<uint16_t> resolution_ = 0x1112;
    std::atomic<int32_t> wanted_frame_ = 0;
    std::atomic<bool> with_sound_ = false, stopped_ = true;
    // Guards reader_, because two threads stop it: the viewer's, and at the package's end that of
    // the media process.
    std::mutex reader_mutex_;
    std::thread reader_;
};

}  // namespace zn
