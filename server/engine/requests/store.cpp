// What is recorded, and on which drives.
#include <algorithm>

#include "platform/windows/message.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/states/camera_states.h"
#include "server/engine/context/store/drive_scan.h"
#include "server/engine/context/store/recording_store.h"
#include "server/engine/network/handler.h"
#include "server/engine/requests/handlers.h"
#include "server/engine/requests/recent_recordings.h"
#include "server/engine/scheduling/schedule_slot.h"
#include "server/engine/scheduling/scheduler.h"
#include "server/engine/streams/recorded_time.h"
#include "services/identity/messages.h"
#include "services/packets/backup_outlook.h"
#include "store/recdb/queries/drive_queries.h"
#include "store/recdb/queries/timeline_queries.h"

namespace zn::requests {
namespace {

template <class Ask>
bool answer_from_store(Request& request, Ask ask) {
    request.handler.recent_recordings().SyncRoughly();
    RecordingStore& store = request.ctx.store();
    return store.engine() && request.Answer(ask(store));
}

PKB_RANGE_REQ range_of(const PKB_RANGE_REQ& asked, uint32_t allowed_cameras) {
    return {asked.cameras & allowed_cameras, within_calendar(asked.from),
            within_calendar(asked.to)};
}

PKB_TIMELINE_RSP timeline_of(const RecordingStore& store, const PKB_RANGE_REQ& range) {
    PKB_TIMELINE_RSP timeline;
    bool any = false;
    for (uint32_t camera = 0; camera < kMostCameras; ++camera) {
        if (!(range.cameras >> camera & 1)) continue;
        const std::optional<Spans> spans = recorded_spans(store, camera, range.from, range.to);
        if (!spans) continue;
        timeline.cameras.push_back({camera, {}});
        for (const tagEXTTLItem& item : *spans) {
            timeline.cameras.back().spans.push_back(
                {item.start, item.end, {{item.kind, item.sources}}});
            any = true;
        }
    }
    return any ? timeline : PKB_TIMELINE_RSP{};
}

// Notes in `size` whether recordings of these kinds are missing now, and which of the drives that
// hold them are away.
void note_missing(RecordingStore& store, const PKB_RANGE_REQ& range, uint32_t kinds,
                  BackupOutlook& size) {
    for (uint32_t camera = 0; camera < kMostCameras; ++camera) {
        if (!(range.cameras >> camera & 1)) continue;
        for (const RecordedSpan& span : store.FindMissing(camera, range.from, range.to)) {
            if (!(span.kind & kinds)) continue;
            size.has_lost = 1;
            const uint32_t drive = 1u << (span.drive - 'A');
            if (!(size.drives_away & drive) && store.IsAway(span.drive)) size.drives_away |= drive;
        }
    }
}

}  // namespace

bool get_timeline(Request& request, const PKB_RANGE_REQ& body) {
    const PKB_RANGE_REQ range = range_of(body, request.access.Cameras(kShsQuery));
    return answer_from_store(
        request, [&](const RecordingStore& store) { return timeline_of(store, range); });
}

bool get_recorded_days(Request& request, const PKB_REC_DAY_REQ& body) {
    constexpr tagZNPKVER kFirstWithZone = {1, 3};
    constexpr int kMostDays = 31;
    const bool has_zone = body.zone && ComparePkVer(request.connection.control().identity.version,
                                                    kFirstWithZone) >= 0;
    const PKB_RANGE_REQ range = range_of(body.range, 0);
    return answer_from_store(request, [&](const RecordingStore& store) {
        const uint32_t days = GetRecDay(store.GetHddDrives().data(), range.from, range.to,
                                        has_zone ? &*body.zone : nullptr);
        PKB_REC_DAY_RSP answer{body.range};
        for (int day = 0; day < kMostDays; ++day) answer.days[day] = days >> day & 1;
        return answer;
    });
}

bool get_recorded_period(Request& request) {
    return answer_from_store(request, [](const RecordingStore& store) {
        PKB_REC_PERIOD_RSP period{};
        GetRecordedPeriod(store.GetHddDrives().data(), period.first, period.last);
        // GetRecordedPeriod reads the timelines. A long one lists recordings for a while after
        // their files were deleted, so the files tell where the period begins.
        period.first = std::max<utime>(period.first, store.FirstRecorded());
        return period;
    });
}

bool is_anything_recorded(Request& request, const PKB_RANGE_REQ& body) {
    const PKB_RANGE_REQ range = range_of(body, request.access.Cameras(kShsQuery));
    return answer_from_store(request, [&](const RecordingStore& store) -> uint32_t {
        return IsDbDataExist(store.GetHddDrives().data(), range.cameras, range.from, range.to);
    });
}

// The answer tells whether any of the cameras has recordings at all.
bool update_recorded_time(Request& request, const PKB_UPDATE_RECORDED_REQ& body) {
    request.handler.recent_recordings().SyncAll();
    const uint64_t cameras = body.cameras & request.access.Cameras(kShsQuery);
    return answer_from_store(request, [&](const RecordingStore& store) -> uint8_t {
        return IsDbDataExist(store.GetHddDrives().data(), cameras, kUnixEpoch, kEndOfCalendar) != 0;
    });
}

bool get_backup_size(Request& request, const PKB_BACKUP_SIZE_REQ& body) {
    constexpr tagZNPKVER kFirstWithFlags = {1, 2};
    const bool has_flags =
        ComparePkVer(request.connection.control().identity.version, kFirstWithFlags) >= 0;
    const uint32_t flags = has_flags ? body.flags : ~0u;
    const PKB_RANGE_REQ range = range_of(body.range, request.access.Cameras(kShsBackup));
    return answer_from_store(request, [&](const RecordingStore& store) {
        BackupOutlook size;
        const uint32_t kinds = flags & 0xFFFF ? flags : ~0u;  // none means all
        static const tagZNBOpen no_others{};
        size.bytes = GetBackupSize(store.engine(), &no_others, range.cameras, range.from, range.to,
                                   size.width, size.height, size.pictures, kinds);
        size.is_told = asks_for_outlook(flags);
        if (!size.is_told) return size;
        note_missing(request.ctx.store(), range, kinds, size);
        ServerSettings& settings = request.ctx.settings();
        size.was_due =
            kinds & kRecContinuous &&
            was_to_record(range.cameras & request.ctx.states().GetUsedCam(), range.from, range.to,
                          *settings.Get<cfgSET_RECSCHD>(), *settings.Get<cfgSET_HOLIDAY>());
        return size;
    });
}

bool get_store_figures(Request& request) {
    const StoreHealth health = request.ctx.store().health();
    if (health.trouble != kNoTrouble)
        request.client.Push(make_packet(kNotifyStoreHealth, write_body(health)));
    const StoreFigures figures = request.ctx.store().GetDBAllocedInfo().value_or(StoreFigures{});
    return request.Answer(PKB_DB_STG_INFO_RSP{figures.drive, static_cast<int64_t>(figures.total),
                                              static_cast<int64_t>(figures.used),
                                              static_cast<int64_t>(figures.events)});
}

bool get_overwriting(Request& request) {
    return request.Answer(uint8_t{request.ctx.store().IsDbOverwrited()});
}

bool get_drives(Request& request) {
    return request.Answer(PKB_GET_STG_RSP{request.ctx.store().DrivesToChoose()});
}

bool set_drives(Request& request, const PKB_SET_STG_REQ& body) {
    const bool as_wanted = request.ctx.store().DBReallocation(body.drives);
    platform::post_message(platform::HWND_BROADCAST, g_uSetSvrEngine, kEngineReallocated, 0);
    return request.Done(as_wanted);
}

bool toggle_instant_recording(Request& request, const PKB_INST_REC_REQ& body) {
    if (!request.access.HasCamera(body.camera)) return false;
    if (SchdStatus1* const scheduler = request.ctx.scheduler()) {
        scheduler->SetInstantRecord(body.camera, !scheduler->IsInstantRecord(body.camera));
        // Tells all consoles whether the camera is recorded by hand now. A request only switches
        // that over, so a console that didn't know would do the opposite of what its user wants.
        request.ctx.UpdateCameraStates();
    }
    return request.Answer();
}

}  // namespace zn::requests
