#include "server/engine/scheduling/actions/event_actions.h"

#include "config/records/network.h"
#include "server/engine/context/context.h"
#include "server/engine/context/log/server_log.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/context/settings/source_names.h"
#include "server/engine/devices/ptz/ptz_control.h"
#include "server/engine/network/handler.h"
#include "server/engine/network/peers/client_list.h"
#include "server/engine/scheduling/scheduler.h"
#include "services/identity/app_id.h"
#include "services/packets/device_commands.h"

namespace zn {

namespace {

void alert_monitors(DvrSvrCtx& context, const Occurrence& event) {
    if (event.setup.cameras == 0 || !context.GetSvrHandler()) return;
    const auto monitors = context.settings().Get<cfgSET_EMG_MONITOR>();
    for (const cfgSET_EMG_MONITOR_ITEM& monitor : monitors->items) {
        if (!is_notified(monitor, event.kind, event.source, event.emergency)) continue;
        context.GetSvrHandler()->OccurEmgMonitor(
            monitor.szEmgcAddr.c_str(), monitor.uEmgcPort,
            {event.kind, event.source, event.setup.cameras, monitor.uDwellTime});
    }
}

}  // namespace

uint64_t emergency_sources(const cfgSET_EMGC& record, uint32_t kind) {
    switch (EventKind(kind)) {
        case kEventMotion:
            return record.bMotion;
        case kEventAlarmIn:
            return record.bAlmIn;
        case kEventObjectWatch:
            return record.bObjWch;
        case kEventVideoLoss:
            return record.bVLoss;
        case kEventStorage:
            break;
    }
    return 0;
}

void log_event(DvrSvrCtx& context, const Occurrence& event) {
    const auto write = [&](LogType type) {
        const EventKind kind = EventKind(event.kind);
        context.log().WriteLog(kLogNormal, type, event.emergency ? u"Emergency, %s: %s" : u"%s: %s",
                               source_text(context.settings(), kind, event.source),
                               event_words(kind));
    };
    if (event.kind == kEventAlarmIn) write(kLogAlarmIn);
    // The log has each video loss already. Only an emergency gets a second line.
    if (event.kind == kEventVideoLoss && event.emergency) write(kLogVideo);
    if (event.kind == kEventMotion && event.emergency && context.GetOemType() == kOemKro) {
        write(kLogSystem);
    }
}

void announce_event(DvrSvrCtx& context, const Occurrence& event) {
    if (event.setup.preset != 0) {
        context.ptz().SendCommand(kPtzGoToPreset, event.setup.preset_camera, event.setup.preset);
    }
    // For an alarm, DvrSvrCtx::OnAlarmRaised does this.
    if (event.setup.full_screen && event.kind != kEventAlarmIn) {
        context.clients().SendEventOccur(event.source, event.kind, event.setup.full_screen);
    }
    context.scheduler()->AddMailNotify(event.kind, event.source);
    alert_monitors(context, event);
}

}  // namespace zn
