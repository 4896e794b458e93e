// What the searches by event and by interval compute before any picture is fetched.
#pragma once

#include <vector>

#include "programs/playback/search/options/options.h"

namespace zn {

// One result. An event has an end and its kinds. Other results have a picture, if there is one.
struct QryRstItem {
    int camera = 0;
    utime time = 0, end = 0;
    uint32_t kinds = 0;
    const DecodedPicture* picture = nullptr;  // only valid during OnSearchResult
};

// A picture to fetch: the first one of an interval, or if `to` equals `time`, the one of exactly
// that time.
struct QryGotoItem {
    utime time, to;

    bool is_exact() const { return time == to; }
    bool is_met_by(utime picture) const;
};

// The events in the timeline's order, up to the options' limit. Unless `as_pictures` is set, cuts
// off events at midnight, and leaves out those that then don't lie wholly in the range.
std::vector<QryRstItem> find_events(const QryEvtOpt& options);
std::vector<QryGotoItem> event_pictures(const QryEvtOpt& options);

// One item for each interval that begins in the range, up to the options' limit. The last one may
// end after the range.
std::vector<QryGotoItem> interval_pictures(const QryThumbOpt& options);

}  // namespace zn
