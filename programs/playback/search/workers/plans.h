// What the searches by event and by interval compute before any picture is fetched.
#pragma once

#include <vector>

#include "programs/playback/search/options/options.h"

namespace zn {

// One result. An event has an end and its kinds, the others a picture where one was recorded.
struct QryRstItem {
    int camera = 0;
    utime time = 0, end = 0;
    uint32_t kinds = 0;
    const DecodedPicture* picture = nullptr;  // good during the call
};

// A picture to fetch: the first of an interval, or with an equal `to` that of this very time.
struct QryGotoItem {
    utime time, to;

    bool is_exact() const { return time == to; }
    bool is_met_by(utime picture) const;
};

// In the timeline's order. The list has only those that lie wholly in the range.
std::vector<QryRstItem> find_events(const QryEvtOpt& options);
std::vector<QryGotoItem> event_pictures(const QryEvtOpt& options);

// The last is the first that reaches the range's end.
std::vector<QryGotoItem> interval_pictures(const QryThumbOpt& options);

}  // namespace zn
