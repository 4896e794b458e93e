// What the processes of live view and playback share: a display, a frame buffer, and the sound of
// one camera.
#pragma once

#include <condition_variable>

#include "client/media/decoding/frame_buffer.h"
#include "client/media/processes/media_functions.h"
#include "client/media/processes/stream_blocks.h"
#include "client/media/sound/sync_grouper.h"

namespace zn {

class MdAud;
class MdDisp;
class ProcAudPlayer;

class ShowingProcess : public MdProc {
 public:
    // Display and output are borrowed. Once SetMdDisp returns, the previous display gets no more
    // pictures.
    int SetMdDisp(MdDisp* display);
    MdDisp* GetMdDisp() const { return display_; }
    int SetMdAud(MdAud* output);
    MdAud* GetMdAud() const { return output_; }
    // While on, pictures go to the callback (kMdPicture) in place of the display.
    void SetDispImgNtf(int on) { to_callback_ = on; }
    uint32_t GetFps() const { return rate_.per_second(); }

    uint64_t GetAudPlay() override;
    int SetAudPlay(uint64_t cameras) override;
    int StopAudPlay(uint64_t) override;
    void Pause(uint64_t cameras) override;

 protected:
    using Lock = std::unique_lock<std::mutex>;
    // The number of a request. The stream thread gives up its work for a request once a newer
    // request or a stop has come.
    using Request = uint64_t;

    explicit ShowingProcess(uint32_t type);
    ~ShowingProcess() override;
    // Each derived class calls this in its destructor, because the threads call its hooks.
    void end_threads();

    void onStopStream(uint64_t cameras) override;
    void onStartStream(uint64_t cameras) override;
    int onStop() override;
    void ForceStop() override {}

    UCAMID key_of(int32_t camera) const { return {static_cast<int32_t>(GetProcId()), camera}; }
    bool is_wanted(int32_t camera) const;  // by the callback or the display; with mutex_ held
    bool is_current(Request request);
    void end_request();  // with mutex_ held

    // All of these but player() are called without mutex_.
    std::shared_ptr<ProcAudPlayer> player() const;
    int32_t sound_camera() const;  // -1 for none
    void restart_sound();          // forgets what waits to be heard
    void pass_sound(const BorrowedBlock& block);
    SyncResult pass_picture_time(ProcAudPlayer& player, const BorrowedBlock& block);

    // Held to replace the player, and while playback begins a request or stops by itself.
    // Taken before mutex_ and the player's locks.
    Cs sound_lock_;
    std::mutex mutex_;  // guards frames_, and is held while the display takes a picture
    std::condition_variable changed_;
    FrameBuf frames_;
    std::atomic<Request> request_ = 0;
    std::atomic<MdDisp*> display_ = nullptr;
    std::atomic<bool> to_callback_ = false;
    BlockRate rate_;

 private:
    void end_if_stopped();
    void replace_player(int32_t camera, bool takes_output = true);
    void report_sound(int32_t heard_camera);

    bool requested_ = false;  // from a start to the stop; guarded by mutex_
    std::atomic<MdAud*> output_ = nullptr;
    std::atomic<bool> ending_ = false;
    std::atomic<int32_t> reported_camera_ = -1;
    std::atomic<std::shared_ptr<ProcAudPlayer>> player_;
};

}  // namespace zn
