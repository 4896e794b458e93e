#include "server/engine/recording/engine.h"

#include <algorithm>
#include <optional>

#include "common/time/utime.h"
#include "config/rules.h"
#include "media/core/local/shs_server.h"
#include "platform/machine/hardware.h"
#include "server/engine/context/capture/capture.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/devices/alarms/alarm_control.h"
#include "server/engine/recording/capture/capture_thread.h"
#include "server/engine/recording/upkeep.h"
#include "server/engine/recording/writing/record_thread.h"
#include "server/engine/recording/writing/sound_recorder.h"
#include "server/engine/scheduling/scheduler.h"
#include "server/engine/streams/local_streams.h"
#include "services/time/trusted_clock.h"
#include "store/recdb/recording/writer.h"

namespace zn {

namespace {

// How many bytes of pictures may wait for the drives: `most`, but never more than an eighth of the
// memory. When the PC runs out of memory, the system kills programs, and this one may be the first.
//
// Usually `most` is 256 MB: four seconds of all that the board can give, or thirteen at the usual
// rates. While a drive hangs, as when it tries a bad sector again or its cable is reset, `most` is
// four times as much, because lost pictures would be worse.
size_t queue_bytes(uint64_t most) { return std::min(most, platform::memory_bytes() / 8); }

// The threads of a running engine. Each ends before those above it, because it may feed them.
struct Threads {
    Threads(DvrSvrCtx& context, Recordings& recordings, RetentionWatch& retention)
        : local_streams(context),
          upkeep(context, recordings, retention),
          sound(context, recordings),
          record(recordings, pictures),
          capture(context, recordings, pictures, sound) {}

    LocalStreams local_streams;
    Upkeep upkeep;
    PictureQueue pictures{queue_bytes(256 << 20), queue_bytes(1 << 30)};
    SoundRecorder sound;
    RecordThread record;
    CaptureThread capture;
};

// Sets how many seconds each source's event takes from the pre-alarm buffers of the cameras that it
// is linked to.
template <class Item>
void set_pre_times(Recordings& recordings, RecordKind type, const SetupList<Item>& items,
                   uint64_t Item::* cameras) {
    recordings.ForEach(-1, [&](int camera, CameraRecorder& recorder) {
        for (int source = 0; source < kScheduledCameras; source++) {
            const Item& item = items.get(source);
            const bool linked = has_bit(item.*cameras, camera);
            recorder.writer().SetSourcePreTime(type, source,
                                               linked ? event_seconds(item.uPreRecTime) : 0);
        }
    });
}

}  // namespace

struct DvrEngine::Parts {
    explicit Parts(DvrSvrCtx& context) : recordings(context) {}

    Recordings recordings;
    RetentionWatch retention;
    std::optional<Threads> threads;
};

DvrEngine::DvrEngine(DvrSvrCtx& context)
    : context_(context), parts_(std::make_unique<Parts>(context)) {}

DvrEngine::~DvrEngine() { DvrEngine::Stop(); }

int DvrEngine::Start() {
    if (parts_->threads || !context_.capture().board()) return 1;
    CreateDbWriter(context_.GetCamCount());
    context_.scheduler()->Start();
    context_.alarms().SetAlarmCheckStart();
    parts_->threads.emplace(context_, parts_->recordings, parts_->retention);
    if (!context_.capture().StartCap()) {
        context_.log().NoteFailure(u"The capture board does not start.");
        Stop();
        return 0;
    }
    context_.log().WriteLog(kLogNormal, kLogSystem, u"capture started.");
    parts_->threads->local_streams.Start();
    return 1;
}

void DvrEngine::Stop() {
    if (parts_->threads) {
        context_.capture().StopCap();
        parts_->threads.reset();
        context_.shs().Close();
    }
    DestroyDbWriter();
}

int DvrEngine::CreateDbWriter(int cameras) {
    std::lock_guard guard(context_.store().lock());
    UpdateSetupRecType(context_.store().recording_type);
    parts_->recordings.CreateDbWriter(cameras);
    UpdateRecRetentionTime();
    UpdatePreAlarmInRecTime();
    UpdatePreMotionRecTime();
    UpdatePreObjWchRecTime();
    UpdateMaxPreRecTime();
    return 1;
}

void DvrEngine::DestroyDbWriter() { parts_->recordings.DestroyDbWriter(); }

// --- Settings -----------------------------------------------------------------------------------

void DvrEngine::UpdateSetupRecType(int type) {
    RecordingStore& store = context_.store();
    std::lock_guard guard(store.lock());
    store.recording_type = type == kStopWhenFull ? kStopWhenFull : kOverwriteWhenFull;
    if (!store.engine()) return;
    store.engine()->SetRetentionWord(type == kStopWhenFull);  // 1 stops overwriting
    store.UpdateFullState();
    if (type != kStopWhenFull) store.RunStorageFullAlarmOut(false);
}

void DvrEngine::UpdateRecRetentionTime() {
    const auto system = context_.settings().Get<cfgSET_SYSTEM>();
    const int64_t period = retention_period(*system, trusted_now());
    std::lock_guard guard(context_.store().lock());
    ZNBEngine* const store = context_.store().engine();
    if (!store) return;
    store->GuardRetention([] { return trusted_clock().SureTime(); });
    store->SetRetention(period > 0, period, system->uRetentionType, system->uRetentionTime);
    parts_->retention.NoteNewPeriod();
}

void DvrEngine::UpdatePreAlarmInRecTime() {
    set_pre_times(parts_->recordings, kRecAlarm, context_.settings().Get<cfgSET_EVT_ARMIN>()->items,
                  &cfgSET_EVT_ARMIN_ITEM::cbLinkCam);
}

void DvrEngine::UpdatePreMotionRecTime() {
    set_pre_times(parts_->recordings, kRecMotion, context_.settings().Get<cfgSET_MOTION>()->items,
                  &cfgSET_MD_ITEM::uLinkCam);
}

void DvrEngine::UpdatePreObjWchRecTime() {
    set_pre_times(parts_->recordings, kRecObjectWatch,
                  context_.settings().Get<cfgSET_OBJWCH>()->items, &cfgSET_OBJWCH_ITEM::uLinkCam);
}

void DvrEngine::UpdateMaxPreRecTime() { parts_->recordings.UpdateMaxPreRecTime(); }

// --- Table files --------------------------------------------------------------------------------

void DvrEngine::MakeNewTables() {
    std::lock_guard guard(context_.store().lock());
    parts_->recordings.ForEach(-1, [](int, CameraRecorder& recorder) {
        recorder.writer().FinishTables();
        recorder.ForceKeyFrame();
    });
    parts_->recordings.NoteClockChange();
}

void DvrEngine::UpdateTableFiles(int camera) {
    parts_->recordings.ForEach(camera, [](int, CameraRecorder& recorder) { recorder.Close(); });
}

void DvrEngine::UpdateTableHeader() {
    // One camera at a time, so that pictures are recorded in between.
    for (int camera = 0; camera < Recordings::kCameras; camera++) {
        parts_->recordings.ForEach(
            camera, [](int, CameraRecorder& recorder) { recorder.writer().SyncTables(); });
    }
}

void DvrEngine::UpdateAudioTableHeader(int camera) {
    parts_->recordings.ForEach(
        camera, [](int, CameraRecorder& recorder) { recorder.writer().CloseAudioSpan(); });
}

void DvrEngine::SetSysTimeRolBak(utime from, utime /*to*/) {
    std::lock_guard guard(context_.store().lock());
    if (!context_.store().engine() || from <= 0) return;
    context_.store().engine()->CutTimelinesAfter(&from);
    context_.store().ForgetRecorded(from);
    parts_->recordings.NoteClockChange();
}

int64_t DvrEngine::recorded_pictures() const { return parts_->recordings.tally().recorded; }
utime DvrEngine::last_recorded() const { return parts_->recordings.LastTime(); }

}  // namespace zn
