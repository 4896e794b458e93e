#include "server/engine/devices/spot/spot_ptz.h"

#include <algorithm>

#include "common/sync/threads.h"
#include "config/rules.h"
#include "server/engine/context/settings/server_settings.h"
#include "server/engine/devices/spot/spot_monitor.h"
#include "server/engine/devices/spot/spot_outputs.h"

namespace zn {

namespace {

enum SpotCommand : uint32_t {
    kFirstMove = 0xA011,
    kLastMove = 0xA015,
    kFirstLens = 0xA021,
    kLastLens = 0xA026,
    kFirstOther = 0xA031,
    kToggleTour = 0xA033,
    kToggleAutoPan = 0xA036,
    kHoldOutput1 = 0xA039,
    kHoldOutput2 = 0xA03A,
};

enum PtzCommand {
    kStop = 205,
    kGoToPreset = 401,
    kAutoPanOn = 411,
    kAutoPanOff = 412,
    kSpeed = 801
};

constexpr struct {
    uint8_t bit;
    int command;
    int speed;  // which of the two
} kDirections[] = {{0x10, 203, 0}, {0x20, 204, 0}, {0x40, 201, 1}, {0x80, 202, 1}};

// Iris open and closed, zoom in and out, focus in and out.
constexpr int kLensCommands[] = {305, 306, 301, 302, 303, 304};
constexpr int kLensRuns = 100;

// Those that go to the camera as they are, with their value.
constexpr std::pair<uint32_t, int> kPassedOn[] = {
    {0xA031, kGoToPreset}, {0xA032, 402}, {0xA035, 410}, {0xA037, 413}, {0xA038, 414}};

enum RepeatType { kThereAndBack = 0, kOverAgain = 1 };

void walk_tour(const std::vector<TourStep>& steps, bool back_too, Worker& thread,
               const std::function<void(int preset)>& go_to) {
    constexpr int64_t kBreath = 300;  // between steps of one kind, and at least between rounds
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
        // The first step is left to the next round.
        if (back_too && !walk(steps.rbegin(), steps.rend() - 1)) return;
    }
}

}  // namespace

struct SpotPtz::Body {
    uint8_t address, unused;
    uint16_t directions;
    int32_t values[2];
};

int SpotPtz::ExecExtSpotPtz(uint32_t command, std::span<const uint8_t> bytes) {
    Body body{};
    std::ranges::copy(bytes.first(std::min(bytes.size(), sizeof body)),
                      reinterpret_cast<uint8_t*>(&body));
    const int camera = monitor_.GetExtSpotSelCam();
    const auto lines = settings_.Get<cfgSET_PTZ_CAM>();
    const cfgSET_PTZINFO& line = lines->items.get(camera);
    if (bytes.empty() || !line.bPTZUsed || line.nPTZAddress != body.address) return 0;

    if (command >= kFirstMove && command <= kLastMove) {
        Move(camera, body);
    } else if (command >= kFirstLens && command <= kLastLens) {
        send_(kLensCommands[command - kFirstLens], camera, 0);
        thr_sleep_ms(kLensRuns);
        send_(kStop, camera, 0);
    } else if (command >= kFirstOther && command <= kHoldOutput2) {
        RunOther(command, camera, body.values[0]);
    } else {
        return 0;
    }
    return 1;
}

void SpotPtz::Move(int camera, const Body& body) {
    if (body.directions == 0) send_(kStop, camera, 0);
    for (const auto& [bit, command, speed] : kDirections) {
        if (!(body.directions & bit)) continue;
        send_(kSpeed, camera, std::clamp(body.values[speed], 1, 10));
        send_(command, camera, 0);
    }
}

void SpotPtz::RunOther(uint32_t command, int camera, int value) {
    for (const auto& [own, passed] : kPassedOn) {
        if (own == command) send_(passed, camera, value);
    }
    if (command == kToggleTour) tour_ ? tour_.reset() : RunTour(camera, value);
    if (command == kToggleAutoPan) {
        panning_ = !panning_;
        send_(panning_ ? kAutoPanOn : kAutoPanOff, camera, value);
    }
    if (command == kHoldOutput1 || command == kHoldOutput2) {
        const int output = command - kHoldOutput1;
        holds_output_[output] = !holds_output_[output];
        outputs_.SetThrSpotFullEvent(output, camera, SpotOutputs::kHold, 0, holds_output_[output]);
    }
}

void SpotPtz::RunTour(int camera, int number) {
    const auto record = settings_.Get<cfgSET_PRESET_TOUR>();
    const auto* own = std::ranges::find(record->items, camera, &cfgSET_PRESET_TOUR_CAM::ciCam);
    if (own == record->items.end() || number < 1) return;
    const cfgSET_PRESET_TOUR_ITEM& tour = own->tours.get(number - 1);
    const std::vector<TourStep> steps = tour_steps(tour);
    if (steps.empty() || tour.btRepeatType > kOverAgain) return;

    Worker& thread = tour_.emplace(1);
    thread.Post([=, this, &thread, back_too = tour.btRepeatType == kThereAndBack] {
        walk_tour(steps, back_too, thread, [&](int preset) { send_(kGoToPreset, camera, preset); });
    });
}

}  // namespace zn
