#include "programs/watch/pages/gauge.h"

#include <algorithm>
#include <cmath>

#include "platform/text/format.h"

namespace zn {
namespace {

constexpr double kAlmostFullPercent = 90, kRoomyPercent = 80;

double percent_of(int64_t part, int64_t total) {
    return total > 0 ? std::min(100.0, 100.0 * part / total) : 100;
}

}  // namespace

std::u16string size_text(int64_t bytes) {
    constexpr const char16_t* kUnits[] = {u"KB", u"MB", u"GB", u"TB", u"HB"};
    double size = bytes / 1024.0;
    size_t unit = 0;
    for (; size >= 1024 && unit + 1 < std::size(kUnits); ++unit) size /= 1024;
    return platform::format(u"%.1f %s", size, kUnits[unit]);
}

void StorageGauge::set_stops_when_full(bool stops) {
    stops_ = stops;
    (stops ? told_events_ : told_normal_) = kRoomy;
}

void StorageGauge::set_protects_events(bool protects) {
    protects_ = protects && !stops_;
    if (!protects_) told_events_ = kRoomy;
}

const char16_t* StorageGauge::raise(Level& told, double percent) {
    const Level level = percent >= 100                  ? kFull
                        : percent >= kAlmostFullPercent ? kAlmostFull
                                                        : kRoomy;
    if (level <= told) return nullptr;
    told = level;
    return level == kFull ? u"IDS_DB_FULL" : u"IDS_DB_ALMOST_FULL";
}

StorageGauge::Reading StorageGauge::read(int64_t total, int64_t used, int64_t by_events) {
    // The user is warned anew when the store has another size. But its size changes a little all
    // the time, as files grow: such a change counts only if there is plenty of room again.
    const bool has_room = percent_of(used, total) < kRoomyPercent;
    if (total != total_ && (has_room || std::abs(total - total_) > total_ / 100)) {
        told_normal_ = told_events_ = kRoomy;
        total_ = total;
    }
    used = overwriting_ && !protects_ ? total : std::max<int64_t>(used, 0);
    by_events = protects_ ? std::clamp<int64_t>(by_events, 0, used) : 0;

    const double normal = percent_of(used - by_events, total);
    Reading reading{{used - by_events, static_cast<int>(normal)}, {}, false, nullptr};
    if (total == 0) {
        reading.alarming = true;
        reading.warning = raise(told_normal_, normal);
    } else if (protects_) {
        const double events = percent_of(by_events, total);
        reading.events = {by_events, static_cast<int>(std::ceil(events))};
        reading.warning = raise(told_events_, reading.events->percent);
    } else if (stops_) {
        reading.alarming = normal >= kAlmostFullPercent;
        reading.warning = raise(told_normal_, normal);
    }
    return reading;
}

}  // namespace zn
