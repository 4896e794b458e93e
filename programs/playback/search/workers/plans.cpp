#include "programs/playback/search/workers/plans.h"

#include "app/panels/timeline/span_kinds.h"
#include "common/time/utime.h"

namespace zn {
namespace {

// A later picture would not show what there was at the interval's start.
constexpr utime kTooLate = 3 * kSecond;

}  // namespace

bool QryGotoItem::is_met_by(utime picture) const {
    return picture >= time && picture <= to && picture - time < kTooLate;
}

std::vector<QryRstItem> find_events(const QryEvtOpt& options) {
    std::vector<QryRstItem> found;
    const auto in_range = [&](utime time) { return time >= options.start && time <= options.end; };
    for (const PKB_TIMELINE_RSP::Camera& camera : options.timeline->cameras) {
        if (camera.camera != static_cast<uint32_t>(options.camera)) continue;
        for (const PKB_TIMELINE_RSP::Span& span : camera.spans) {
            if (!options.as_pictures && !(in_range(span.start) && in_range(span.end))) continue;
            for (const PKB_TIMELINE_RSP::Cause& cause : span.causes) {
                if (!is_event(cause.kind) || !(cause.kind & options.kinds)) continue;
                found.push_back({options.camera, span.start, span.end, cause.kind});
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
