#include "programs/playback/search/workers/plans.h"

#include <algorithm>

#include "app/panels/timeline/span_kinds.h"
#include "common/time/utime.h"
#include "gui/controls/hours/recorded_day.h"

namespace zn {
bool QryGotoItem::is_met_by(utime picture) const {
    return is_exact() ? picture == time : picture >= time && picture < to;
}

std::vector<QryRstItem> find_events(const QryEvtOpt& options) {
    std::vector<QryRstItem> found;
    const auto in_range = [&](utime time) { return time >= options.start && time <= options.end; };
    // An event that lasts over midnight belongs to both days, so only its part on this day must lie
    // in the range. The day ends with 23:59:59 here, because that is the latest end that can be
    // typed.
    RecordedDay day;
    day.set_day(options.start);
    const utime last_second = day.last() + 1 - kSecond;
    for (const PKB_TIMELINE_RSP::Camera& camera : options.timeline->cameras) {
        if (camera.camera != static_cast<uint32_t>(options.camera)) continue;
        for (const PKB_TIMELINE_RSP::Span& span : camera.spans) {
            utime start = span.start, end = span.end;
            if (!options.as_pictures) {
                start = std::max(start, day.start());
                end = std::min(end, last_second);
                if (!in_range(start) || !in_range(end)) continue;
            }
            for (const PKB_TIMELINE_RSP::Cause& cause : span.causes) {
                if (!is_event(cause.kind) || !(cause.kind & options.kinds)) continue;
                found.push_back({options.camera, start, end, cause.kind});
                if (options.is_reached_by(found.size())) return found;
            }
        }
    }
    return found;
}

std::vector<QryGotoItem> event_pictures(const QryEvtOpt& options) {
    std::vector<QryGotoItem> items;
    for (const QryRstItem& event : find_events(options)) items.push_back({event.time, event.time});
    return items;
}

std::vector<QryGotoItem> interval_pictures(const QryThumbOpt& options) {
    const utime step = std::max(options.minutes, 1) * kMinute;
    std::vector<QryGotoItem> items;
    for (utime time = options.start; time < options.end && !options.is_reached_by(items.size());
         time += step) {
        items.push_back({time, time + step});
    }
    return items;
}

}  // namespace zn
