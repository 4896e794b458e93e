#include "client/media/processes/showing_process.h"

#include <bit>

#include "client/media/display/display.h"
#include "client/media/sound/audio_player.h"

namespace zn {

ShowingProcess::ShowingProcess(uint32_t type) : MdProc(type) {}
ShowingProcess::~ShowingProcess() = default;

void ShowingProcess::end_threads() {
    SetCbFunc(nullptr);  // the console is deleting us, and needs no news of it
    {
        const Lock lock(mutex_);
        ending_ = true;
        end_request();
    }
    Destroy();
    replace_player(-1);
}

int ShowingProcess::SetMdDisp(MdDisp* display) {
    const Lock lock(mutex_);
    display_ = display;
    return 1;
}

int ShowingProcess::SetMdAud(MdAud* output) {
    if (output_.exchange(output) != output) replace_player(sound_camera());
    return 1;
}

bool ShowingProcess::is_wanted(int32_t camera) const {
    return to_callback_ || (display_ && display_.load()->IsDispFrame(key_of(camera)));
}

bool ShowingProcess::is_current(Request request) {
    return request == request_ && !ending_ && !IsState(kProcStopped, 0);
}

void ShowingProcess::end_request() {
    ++request_;
    changed_.notify_all();
}

void ShowingProcess::Pause(uint64_t cameras) {
    MdProc::Pause(cameras);
    const Lock lock(mutex_);
    end_if_stopped();
}

void ShowingProcess::end_if_stopped() {
    if (!IsState(kProcStopped, 0)) return;
    requested_ = false;
    end_request();
}

void ShowingProcess::onStartStream(uint64_t cameras) {
    const Lock lock(mutex_);
    frames_.StartCams(cameras);
    requested_ = true;
}

void ShowingProcess::onStopStream(uint64_t cameras) {
    const Lock lock(mutex_);
    frames_.StopCams(cameras);
    end_if_stopped();
}

int ShowingProcess::onStop() {
    {
        const Lock lock(mutex_);
        // A new request has come: MdProc::onStop() would drop the blocks that the source already
        // has for it.
        if (requested_) return 1;
        MdProc::onStop();
    }
    restart_sound();
    report_sound(-1);
    return 1;
}

std::shared_ptr<ProcAudPlayer> ShowingProcess::player() const { return player_; }

int32_t ShowingProcess::sound_camera() const {
    const std::shared_ptr<ProcAudPlayer> player = player_;
    return player ? player->GetCam() : -1;
}

uint64_t ShowingProcess::GetAudPlay() {
    const int32_t camera = sound_camera();
    return camera < 0 ? 0 : uint64_t{1} << camera;
}

int ShowingProcess::SetAudPlay(uint64_t cameras) {
    if (!cameras) return 0;
    const CsGuard guard(sound_lock_);
    reported_camera_ = -1;
    const int32_t camera = std::countr_zero(cameras);
    if (camera != sound_camera() || !player()->HasOutput()) replace_player(camera);
    return 1;
}

int ShowingProcess::StopAudPlay(uint64_t) {
    if (!player()) return 0;
    replace_player(-1);
    report_sound(-1);
    return 1;
}

void ShowingProcess::restart_sound() {
    const CsGuard guard(sound_lock_);
    if (player()) replace_player(sound_camera(), player()->HasOutput());
}

void ShowingProcess::replace_player(int32_t camera, bool takes_output) {
    const CsGuard guard(sound_lock_);
    const std::shared_ptr<ProcAudPlayer> old = player_;
    if (old) old->Stop();
    MdAud* const output = takes_output ? output_.load() : nullptr;
    player_ = camera < 0 ? nullptr : std::make_shared<ProcAudPlayer>(*this, output, camera);
    const Lock lock(mutex_);
    changed_.notify_all();
}

void ShowingProcess::report_sound(int32_t heard_camera) {
    const int32_t before = reported_camera_.exchange(heard_camera);
    if (heard_camera == before) return;
    const bool playing = heard_camera >= 0;
    notify(*this, kMdSound, MdSound{GetProcId(), playing ? heard_camera : before, playing});
}

void ShowingProcess::pass_sound(const BorrowedBlock& block) {
    if (const auto player = this->player()) player->AddAudio(block.camera(), &block.header());
}

SyncResult ShowingProcess::pass_picture_time(ProcAudPlayer& player, const BorrowedBlock& block) {
    const SyncResult result = player.AddVideo(player.GetCam(), &block.header());
    report_sound(player.IsPlaying() ? player.GetCam() : -1);
    return result;
}

}  // namespace zn
