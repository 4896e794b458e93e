// Plays, steps and goes to a time in a native backup: chooses the frames that are sent, their order
// and their state.
#pragma once

#include <functional>

#include "client/media/backup/native/native_reader.h"
#include "client/media/sources/adapter_source.h"

namespace zn {

class BackupPlayer {
 public:
    // Takes a block; false ends the request.
    using Sink = std::function<bool(int32_t camera, const STREAMHDR& header, const uint8_t* data)>;

    // With `for_backup`, the end marker of a play carries kFtrVideoLoss if some recordings of the
    // requested range could not be read.
    explicit BackupPlayer(bool for_backup) : for_backup_(for_backup) {}

    bool open(const char16_t* folder) { return reader_.CreateZnbReader(folder, -1); }
    // Returns when the request is done. `sound` has the cameras to be heard, and may change.
    void run(const SourceRequest& request, const std::atomic<uint64_t>& sound, const Sink& sink);

 private:
    static constexpr int kCameras = MdBakZnbr::kCameras;
    static constexpr int kNoCamera = -1;

    void play(const std::atomic<uint64_t>& sound);
    void step();
    void go_to();
    int camera_to_play(uint64_t playing) const;
    int camera_to_step();
    int camera_to_go_to();

    bool forward() const { return request_.direction == kStrmForward; }
    bool is_before(utime a, utime b) const { return forward() ? a < b : a > b; }
    bool is_beyond_end(utime time) const { return request_.to && is_before(request_.to, time); }
    bool comes_sooner(int camera, int than) const;
    bool seek(int camera);
    bool advance(int camera, bool with_sound = false);
    bool rewind_to_key_frame(int camera);
    bool send_picture(int camera, strmst state);
    bool send_sound(int camera);
    bool send_until(int camera, int64_t number);
    bool must_tell_loss();
    void send_end(int camera);

    const bool for_backup_;
    bool lacks_key_frame_ = false;  // a key frame that the request needs is missing
    MdBakZnbr reader_;
    SourceRequest request_;
    const Sink* sink_ = nullptr;
    std::array<tagZNBFRAME, kCameras> pictures_, sounds_;  // where each camera stands
};

}  // namespace zn
