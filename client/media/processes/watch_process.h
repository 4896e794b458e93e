// The media processes of live view.
#pragma once

#include "client/media/processes/showing_process.h"

namespace zn {

// Shows a recorder's pictures as they come, raw or coded, and plays one camera's sound.
class MdProcWch : public ShowingProcess {
 public:
    MdProcWch();
    ~MdProcWch() override;

    int SetSrc(MdSrc* source, int own) override;
    // On for the recorder on this PC: it plays its sound itself, so this process plays none.
    void SetLocalLive(int on) { local_live_ = on; }
    int IsLocalLive() const { return local_live_; }

    int SetAudPlay(uint64_t cameras) override;
    int StopAudPlay(uint64_t cameras) override;
    int GetProcType() override { return 2; }

 protected:
    int onStart() override;
    int onSrcChanged(int count) override;
    void onSrcIdle() override;

 private:
    using Clock = std::chrono::steady_clock;
    // Cameras with frames to decode, and whether the newest tells that the signal is lost.
    using Waiting = std::map<int32_t, bool>;

    bool take_video(const BorrowedBlock& block, Waiting& waiting);
    std::optional<BufFrame> decode_newest(int32_t camera);
    void show(const BufFrame& picture, bool no_signal, const uint8_t* raw = nullptr);

    std::atomic<bool> local_live_ = false;
    Clock::time_point link_is_lost_from_;  // only the stream thread uses it
};

// Passes the ready pictures of an IP source to the display, without decoding and without sound.
class MdProcIPWch : public MdProc {
 public:
    MdProcIPWch() : MdProc(kProcIpWatch) {}
    ~MdProcIPWch() override { Destroy(); }

    int SetMdDisp(MdDisp* display);  // refuses null, and returns 0
    MdDisp* GetMdDisp() const { return display_; }
    int GetProcType() override { return 4; }

 protected:
    int onSrcChanged(int count) override;
    void ForceStop() override {}

 private:
    std::mutex mutex_;  // held while the display takes a picture
    std::atomic<MdDisp*> display_ = nullptr;
};

}  // namespace zn
