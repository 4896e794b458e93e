#include "server/engine/streams/recorded_time.h"

#include "server/engine/context/store/recording_store.h"
#include "store/recdb/queries/timeline_queries.h"

namespace zn {

std::optional<Spans> recorded_spans(const RecordingStore& store, int camera, utime from, utime to) {
    uint32_t count = 0;
    tagEXTTLItem* items = nullptr;
    const std::vector<DB_ALLOC_ITEM> drives = store.GetHddDrives();
    if (from > to || GetTimelineInfo(camera, drives.data(), from, to, count, &items)) return {};
    if (!items) return {};
    Spans spans;
    std::copy_if(items, items + count, std::back_inserter(spans), [&](const tagEXTTLItem& item) {
        return item.in_use == 1 && item.end >= from && item.start <= to;
    });
    ZNBDELETEA(items);
    return spans;
}

}  // namespace zn
