#include "client/media/sources/backup_player.h"

#include <bit>

#include "media/base/stream_header.h"

namespace zn {
namespace {

constexpr uint64_t bit(int camera) { return uint64_t{1} << camera; }

}  // namespace

void BackupPlayer::run(const SourceRequest& request, const std::atomic<uint64_t>& sound,
                       const Sink& sink) {
    request_ = request;
    sink_ = &sink;
    lacks_key_frame_ = false;
    if (request.mode == SourceRequest::kPlay) play(sound);
    if (request.mode == SourceRequest::kStep) step();
    if (request.mode == SourceRequest::kGoTo) go_to();
    reader_.StopFrame(kCameras);
    reader_.StopAudio(kCameras);
}

// --- Playing ------------------------------------------------------------------------------------

int BackupPlayer::camera_to_play(uint64_t playing) const {
    int chosen = kNoCamera;
    for (int camera = 0; camera < kCameras; ++camera) {
        if ((playing & bit(camera)) && comes_sooner(camera, chosen)) chosen = camera;
    }
    return chosen;
}

void BackupPlayer::play(const std::atomic<uint64_t>& sound) {
    uint64_t playing = 0;
    for (int camera = 0; camera < kCameras; ++camera) {
        if (seek(camera) && (!forward() || rewind_to_key_frame(camera))) playing |= bit(camera);
    }
    if (forward() && !request_.to) return send_end(camera_to_play(playing));

    int camera = kNoCamera;
    while (playing) {
        camera = camera_to_play(playing);
        const tagZNBFRAME& picture = pictures_[camera];
        const bool at_end = request_.to && !is_before(picture.time, request_.to);
        // Backwards a camera goes on to the key frame without which its pictures cannot be shown.
        if (at_end && !forward() && is_key(picture.kind)) playing &= ~bit(camera);
        const bool last = forward() ? at_end : !playing;
        const bool lacking = last && must_tell_loss();
        const strmst state = last && !lacking ? kStrmLast : kStrmBlock;
        if (!send_sound(camera) || !send_picture(camera, state)) return;
        if (lacking) break;
        if (last && forward()) return;
        if (!advance(camera, sound & bit(camera))) playing &= ~bit(camera);
    }
    send_end(camera);
}

// --- Single pictures ----------------------------------------------------------------------------

// Of several cameras with a picture of the same moment, the one with the lowest number has the
// first turn; backwards, the one with the highest.
int BackupPlayer::camera_to_step() {
    const int shown = request_.shown_camera;
    const bool knows_shown = shown >= 0 && shown < kCameras;
    int chosen = kNoCamera;
    for (int i = 0; i < kCameras; ++i) {
        const int camera = forward() ? i : kCameras - 1 - i;
        if (!seek(camera)) continue;
        if (knows_shown && pictures_[camera].time == request_.from) {
            if (is_before(shown, camera)) return camera;
            if (!advance(camera)) continue;
        }
        if (comes_sooner(camera, chosen)) chosen = camera;
    }
    return chosen;
}

void BackupPlayer::step() {
    const int camera = camera_to_step();
    if (camera == kNoCamera) return send_end(camera);
    const tagZNBFRAME wanted = pictures_[camera];
    if (is_beyond_end(wanted.time)) return send_end(camera);
    if (forward() && request_.from_key_frame && !rewind_to_key_frame(camera))
        return send_end(camera);
    const bool ends_here = forward() || is_key(wanted.kind);
    send_until(camera, ends_here ? wanted.number : wanted.key_number);
}

int BackupPlayer::camera_to_go_to() {
    int chosen = kNoCamera;
    for (int camera = 0; camera < kCameras; ++camera) {
        if (!seek(camera)) continue;
        const utime time = pictures_[camera].time;
        const bool better = request_.exact ? time == request_.from
                                           : !is_beyond_end(time) && comes_sooner(camera, chosen);
        if (better) chosen = camera;
    }
    return chosen;
}

void BackupPlayer::go_to() {
    const int camera = camera_to_go_to();
    if (camera == kNoCamera) return send_end(camera);
    const tagZNBFRAME wanted = pictures_[camera];
    if (is_beyond_end(wanted.time)) return send_end(camera);
    if (request_.from_key_frame && !rewind_to_key_frame(camera)) return send_end(camera);
    send_until(camera, wanted.number);
}

// --- Reading and sending ------------------------------------------------------------------------

bool BackupPlayer::comes_sooner(int camera, int than) const {
    return than == kNoCamera || is_before(pictures_[camera].time, pictures_[than].time);
}

bool BackupPlayer::seek(int camera) {
    return (request_.cameras & bit(camera)) &&
           reader_.GetFrameByTime(camera, request_.from, forward(), &pictures_[camera],
                                  &sounds_[camera], 0);
}

bool BackupPlayer::advance(int camera, bool with_sound) {
    tagZNBFRAME& picture = pictures_[camera];
    return reader_.GetFrameNext(camera, forward(), &picture, &sounds_[camera], with_sound) &&
           picture.time;
}

bool BackupPlayer::rewind_to_key_frame(int camera) {
    tagZNBFRAME& picture = pictures_[camera];
    const bool in_range = !is_beyond_end(picture.time);
    const bool found = is_key(picture.kind) ||
                       reader_.GetFrameById(camera, &picture, picture.key_number, picture.time);
    lacks_key_frame_ |= in_range && !found;
    return found;
}

bool BackupPlayer::send_picture(int camera, strmst state) {
    const tagZNBFRAME& picture = pictures_[camera];
    return (*sink_)(camera, picture_header(picture, state, request_.direction), picture.data);
}

bool BackupPlayer::send_sound(int camera) {
    tagZNBFRAME& sound = sounds_[camera];
    for (; sound.audio_length; reader_.GetMoreSound(camera, &sound)) {
        if (!(*sink_)(camera, sound_header(sound, request_.direction), sound.audio_data))
            return false;
    }
    return true;
}

// Sends the camera's pictures from its current one up to the one with this number. False when that
// one was not reached.
bool BackupPlayer::send_until(int camera, int64_t number) {
    while (is_before(pictures_[camera].number, number)) {
        if (!send_picture(camera, kStrmBlock)) return false;
        if (!advance(camera)) {
            send_end(camera);
            return false;
        }
    }
    return send_picture(camera, kStrmLast);
}

bool BackupPlayer::must_tell_loss() {
    if (!for_backup_) return false;
    for (int camera = 0; camera < kCameras; ++camera) {
        if ((request_.cameras & bit(camera)) &&
            reader_.HasMissed(camera, request_.from, request_.to))
            return true;
    }
    return lacks_key_frame_;
}

// Sends the end marker for one of the requested cameras, because playback ignores blocks of other
// cameras.
void BackupPlayer::send_end(int camera) {
    if (camera == kNoCamera && request_.cameras) camera = std::countr_zero(request_.cameras);
    constexpr int32_t kLost = 1;
    constexpr size_t kFeatureRoom = sizeof(STREAMFTR) + sizeof(STREAMFTRITEM) + sizeof kLost;
    struct {
        STREAMHDR header;
        uint8_t data[sizeof kEndMarkerData + kFeatureRoom];
    } marker{end_marker(request_.direction), {}};
    std::ranges::copy(kEndMarkerData, marker.data);
    if (must_tell_loss()) AddStrmFtr(&marker.header, kFtrVideoLoss, &kLost, sizeof kLost);
    (*sink_)(camera, marker.header, marker.data);
}

}  // namespace zn
