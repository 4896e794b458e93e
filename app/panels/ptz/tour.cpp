#include "app/panels/ptz/tour.h"

#include <algorithm>

#include "config/rules.h"

namespace zn {
namespace {

constexpr uint32_t kBreathMs = 300;  // between two steps of one kind

// The presets, each with all the waiting that follows it. The steps run in a circle: waiting at the
// beginning of the list belongs to the last preset.
std::vector<TourStop> stops_of(const std::vector<TourStep>& steps) {
    std::vector<TourStop> stops;
    const auto first = std::ranges::find(steps, TourStep::kPreset, &TourStep::kind);
    if (first == steps.end()) return stops;
    for (size_t n = 0, at = first - steps.begin(); n < steps.size(); ++n, ++at) {
        const TourStep step = steps[at % steps.size()], next = steps[(at + 1) % steps.size()];
        if (step.kind == TourStep::kPreset) stops.push_back({step.value, 0});
        if (step.kind == TourStep::kWait) stops.back().stay_ms += step.value;
        if (step.kind == next.kind) stops.back().stay_ms += kBreathMs;
    }
    for (TourStop& stop : stops) stop.stay_ms = stop.stay_ms ? stop.stay_ms : kBreathMs;
    return stops;
}

}  // namespace

std::vector<TourStop> tour_round(const cfgSET_PRESET_TOUR& tours, int camera, int number) {
    const auto* own = std::ranges::find(tours.items, camera, &cfgSET_PRESET_TOUR_CAM::ciCam);
    if (own == tours.items.end() || number < 1) return {};
    const cfgSET_PRESET_TOUR_ITEM& tour = own->tours.get(number - 1);
    if (tour.btRepeatType > kTourOverAgain) return {};

    std::vector<TourStop> stops = stops_of(tour_steps(tour));
    if (tour.btRepeatType == kTourThereAndBack) {
        for (int back = std::ssize(stops) - 2; back > 0; --back) stops.push_back(stops[back]);
    }
    return stops;
}

}  // namespace zn
