#include "server/engine/recording/writing/recordings.h"

#include <algorithm>
#include <utility>

#include "common/time/utime.h"
#include "server/engine/context/capture/encoders.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/source_names.h"
#include "server/engine/context/states/audio_table.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/scheduling/scheduler.h"
#include "store/recdb/recording/writer.h"

namespace zn {

// --- Writers ------------------------------------------------------------------------------------

void Recordings::CreateDbWriter(int cameras) {
    std::lock_guard guard(context_.store().lock());
    ZNBEngine* const store = context_.store().engine();
    if (!store) return;
    for (int camera = 0; camera < cameras; camera++) {
        if (camera < kCameras && cameras_[camera].recorder) continue;
        ZNBWrite* writer = nullptr;
        // Cameras from kCameras on have no timeline, so nobody could find their recordings.
        const uint32_t code =
            camera < kCameras
                ? store->CreateWriter({.channel = static_cast<uint32_t>(camera)}, &writer, 0)
                : kStoreUnsupported;
        if (writer) {
            const Encoders& encoders = context_.encoders();
            cameras_[camera].recorder.emplace(*writer, encoders.record(camera),
                                              encoders.prealarm(camera));
        } else {
            context_.log().WriteLog(kLogCritical, kLogDb,
                                    u"%s: db writer interface creation failed.(Error Code: 0x%08x)",
                                    camera_text(context_.settings(), camera), code);
        }
    }
}

void Recordings::DestroyDbWriter() {
    ForEach(-1, [&](int camera, CameraRecorder& recorder) {
        recorder.Close();
        context_.store().engine()->CloseWriter(&recorder.writer());
        cameras_[camera].recorder.reset();
        SetType(camera, kRecNone);
    });
}

void Recordings::ForEach(int camera, const std::function<void(int, CameraRecorder&)>& action) {
    std::lock_guard guard(context_.store().lock());
    for (int i = 0; i < kCameras; i++) {
        if ((camera < 0 || camera == i) && cameras_[i].recorder) action(i, *cameras_[i].recorder);
    }
}

utime Recordings::LastTime() {
    utime last = 0;
    ForEach(-1, [&](int, CameraRecorder& recorder) {
        last = std::max(last, recorder.writer().GetLastTime());
    });
    return last;
}

void Recordings::UpdateMaxPreRecTime(int which) {
    ForEach(which, [&](int camera, CameraRecorder& recorder) {
        recorder.SetPreRecordTime(context_.scheduler()->GetMaxPreRecTime(camera) * kSecond);
    });
}

Recordings::Tally Recordings::tally() const {
    Tally tally{.recorded = recorded_, .refusal = refusal_};
    for (const Camera& camera : cameras_) tally.lost += camera.lost;
    return tally;
}

// --- Recording ----------------------------------------------------------------------------------

bool Recordings::is_paused(int clock_changes) const {
    return clock_changes != clock_changes_ || context_.store().GetThrPausebyTimeRolbak();
}

void Recordings::Record(CapturedPicture picture) {
    RecordingStore& store = context_.store();
    std::lock_guard guard(store.lock());
    Camera& camera = cameras_[picture.camera];
    const bool full = store.recording_type == kStopWhenFull && store.IsPartitionFull();
    if (full && camera.recorder && camera.recorder->type() != kRecNone) camera.recorder->Close();
    if (full || is_paused(picture.clock_changes)) picture.order.type = kRecNone;

    if (!camera.recorder) {
        SetType(picture.camera, kRecNone);
        if (picture.order.type == kRecNone) return;
        camera.lost++;
        if (std::exchange(camera.complained, true)) return;
        return context_.log().WriteLog(kLogCritical, kLogDb, u"%s: can not create db write object.",
                                       camera_text(context_.settings(), picture.camera));
    }
    // The schedule asks for the seconds before an event, but the writer keeps none yet, because
    // this part of the schedule has only just begun.
    if (picture.order.type == kRecPrealarm && camera.recorder->writer().GetPreRecordTime() == 0)
        UpdateMaxPreRecTime(picture.camera);
    const RecordResult result = camera.recorder->Record(picture, work_);
    switch (result.outcome) {
        case RecordResult::kSkipped:
            return SetType(picture.camera, picture.order.type);
        case RecordResult::kStoreFull:
            SetType(picture.camera, kRecNone);
            return store.SetPartitionFullFlag(true);
        case RecordResult::kRecorded:
            SetType(picture.camera, picture.order.type);
            recorded_++;
            refusal_ = kStoreOk;
            camera.complained = drives_at_fault_ = false;
            if (result.code & kStoreAdvanced) FollowToNextDrive(picture.camera);
            if (result.code == kStoreRefused) {
                context_.log().WriteLog(kLogCritical, kLogDb,
                                        u"%s: a recording is missing on its timeline.",
                                        camera_text(context_.settings(), picture.camera));
            }
            return;
        default:
            NoteLost(picture.camera, result);
    }
}

void Recordings::FollowToNextDrive(int camera) {
    ForEach(-1, [](int, CameraRecorder& recorder) { recorder.ForceKeyFrame(); });
    context_.log().WriteLog(
        kLogNormal, kLogDb, u"%s: partition is full. run move partition or overwrite[path: %s].",
        camera_text(context_.settings(), camera), GetFirstStgPath(context_.store().engine()));
}

void Recordings::RecordSound(int camera, const tagZNBFRAME& sound, int clock_changes) {
    ForEach(camera, [&](int, CameraRecorder& recorder) {
        if (!is_recording(camera) || is_paused(clock_changes)) return;
        // Nothing would ever delete the sound of a buffer that keeps no pictures.
        if (recorder.type() == kRecPrealarm && recorder.writer().GetPreRecordTime() == 0) return;
        if (recorder.writer().WriteAudio(&sound) != kStoreOk) recorder.writer().CloseAudioSpan();
    });
}

void Recordings::SetType(int camera, uint32_t type) {
    if (cameras_[camera].type.exchange(type) == type) return;
    context_.states().SetRecType(camera, type, true);
    if (type != kRecNone && context_.audio().IsRecorded(camera)) {
        context_.states().SetRecType(camera, kRecAudio, true);
    }
}

// --- What goes wrong ----------------------------------------------------------------------------

void Recordings::NoteLost(int camera, const RecordResult& result) {
    cameras_[camera].lost++;
    if (result.outcome == RecordResult::kNotWritten) refusal_ = result.code;
    // From the second lost picture in a row, the consoles show the camera as not recorded.
    if (std::exchange(cameras_[camera].complained, true)) return SetType(camera, kRecNone);
    Complain(camera, result);
}

void Recordings::Complain(int camera, const RecordResult& result) {
    ServerLog& log = context_.log();
    const std::u16string name = camera_text(context_.settings(), camera);
    switch (result.outcome) {
        case RecordResult::kNoEncoder:
            return log.WriteLog(kLogCritical, kLogSystem, u"%s: can not create enc record object.",
                                name);
        case RecordResult::kNotCreated:
            return log.WriteLog(kLogCritical, kLogSystem,
                                u"%s: out of memory. local recording encoder creation failed.",
                                name);
        case RecordResult::kNotEncoded:
            return log.WriteLog(kLogCritical, kLogSystem, u"%s: encoding a local live frame fail.",
                                name);
        case RecordResult::kNotWritten:
            // Only the first camera logs it, because the others fail for the same reason. When the
            // drives are full of other files, StoreNews tells that instead.
            if (result.code == kStoreTooSmall || std::exchange(drives_at_fault_, true)) return;
            has_write_fault_ = true;
            return log.WriteLog(kLogCritical, kLogSystem,
                                u"%s: writing a local live frame failed.(Error Code: 0x%08x)", name,
                                result.code);
        default:
            return;
    }
}

}  // namespace zn
