#include "server/engine/devices/spot/spot_ptz.h"

#include <algorithm>

#include "common/sync/threads.h"
#include "config/rules.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/devices/spot/spot_monitor.h"
#include "server/engine/devices/spot/spot_outputs.h"
#include "services/packets/keypad_ptz.h"

namespace zn {

namespace {

void walk_tour(const std::vector<TourStep>& steps, bool back_too, Worker& thread,
               const std::function<void(int preset)>& go_to) {
    // The ms between steps of the same kind, and the shortest pause between rounds.
    constexpr int64_t kBreath = 300;
    int64_t dwell = 0;
    const auto walk = [&](auto step, auto end) {
        for (uint8_t before = 0; step != end; before = step++->kind) {
            if (!thread.Pause(step->kind == before ? kBreath : 0)) return false;
            if (step->kind == TourStep::kPreset) go_to(step->value);
            if (step->kind == TourStep::kWait) thread.Pause(dwell = step->value);
        }
        return thread.Pause(std::max(dwell, kBreath));
    };
    while (walk(steps.begin(), steps.end())) {
        // The way back ends before the first step, because the next round begins with that.
        if (back_too && !walk(steps.rbegin(), steps.rend() - 1)) return;
    }
}

}  // namespace

int SpotPtz::ExecExtSpotPtz(uint32_t command, std::span<const uint8_t> bytes) {
    KeypadMove body{};
    std::ranges::copy(bytes.first(std::min(bytes.size(), sizeof body)),
                      reinterpret_cast<uint8_t*>(&body));
    const int camera = monitor_.GetExtSpotSelCam();
    const auto lines = settings_.Get<cfgSET_PTZ_CAM>();
    const cfgSET_PTZINFO& line = lines->items.get(camera);
    if (bytes.empty() || !line.bPTZUsed || line.nPTZAddress != body.address) return 0;

    if (command >= kKeyMove && command <= kKeyLastMove) {
        steer(body, [&](PtzCommand step, int value) { send_(step, camera, value); });
    } else if (is_lens_key(command)) {
        send_(lens_command(command), camera, 0);
        thr_sleep_ms(kLensStepMs);
        send_(kPtzStop, camera, 0);
    } else if (command >= kKeyPreset && command <= kKeySpot2) {
        RunOther(command, camera, body.pan_speed);
    } else {
        return 0;
    }
    return 1;
}

void SpotPtz::RunOther(uint32_t command, int camera, int value) {
    for (const auto& [own, passed] : kPassedOn) {
        if (own == command) send_(passed, camera, value);
    }
    if (command == kKeyTour) tour_ ? tour_.reset() : RunTour(camera, value);
    if (command == kKeyRecordPattern) {
        records_pattern_ = !records_pattern_;
        send_(records_pattern_ ? kPtzBeginPattern : kPtzEndPattern, camera, value);
    }
    if (command == kKeySpot1 || command == kKeySpot2) {
        const int output = command - kKeySpot1;
        holds_output_[output] = !holds_output_[output];
        outputs_.SetThrSpotFullEvent(output, camera, SpotOutputs::kHold, 0, holds_output_[output]);
    }
}

void SpotPtz::RunTour(int camera, int number) {
    // Tours are edited in their file: Setup has no page for them.
    settings_.TakeEdited(kSetupPresetTour);
    const auto record = settings_.Get<cfgSET_PRESET_TOUR>();
    const auto* own = std::ranges::find(record->items, camera, &cfgSET_PRESET_TOUR_CAM::ciCam);
    if (own == record->items.end() || number < 1) return;
    const cfgSET_PRESET_TOUR_ITEM& tour = own->tours.get(number - 1);
    const std::vector<TourStep> steps = tour_steps(tour);
    if (steps.empty() || tour.btRepeatType > kTourOverAgain) return;

    Worker& thread = tour_.emplace(1);
    thread.Post([=, this, &thread, back_too = tour.btRepeatType == kTourThereAndBack] {
        walk_tour(steps, back_too, thread,
                  [&](int preset) { send_(kPtzGoToPreset, camera, preset); });
    });
}

}  // namespace zn
