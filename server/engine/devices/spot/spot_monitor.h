// The spot monitor: a screen of up to sixteen places that keypads and consoles control. This
// machine has no output for it, so it only keeps what it is told to show.
//
// Any thread may call. Results are 1 and 0.
#pragma once

#include <array>
#include <atomic>
#include <span>
#include <vector>

#include "common/sync/cs.h"
#include "common/sync/worker.h"

namespace zn {

// What the consoles on this PC tell about themselves, for the keypads.
struct ConsoleState {
    std::atomic<uint16_t> top_app = 0, division = 0, status = 0;
    std::atomic<int32_t> selected_camera = -1;
};

class SpotMonitor {
 public:
    static constexpr int kPlaces = 16;
    enum Status : uint16_t { kSpotPtz = 14, kSpotStill = 25, kSpotSequence = 26 };
    enum Command : uint32_t {
        kToggleSequence = 0x1006,
        // Body: i32 division, i32 camera. Selects the camera. If that is below 0, does the same as
        // SetExtSpotDiv(division).
        kSelect = 0x6000,
        kLeavePtz = 0x8018,
        kEnterPtz = 0xA000,
    };

    SpotMonitor();

    // Shows the first places in a new division, or the next places if `division` is the current
    // one.
    void SetExtSpotDiv(int division);
    struct Place {
        uint32_t camera;
        uint16_t position;
    };
    // Puts cameras on places. Returns 0 and changes nothing when `places` is empty or names a place
    // that does not exist.
    int SetExtSpotDisp(std::span<const Place> places);
    void SetExtSpotCamSig(int camera, bool on);
    // 0 for a command that is none of the above; see SpotPtz for those that turn a camera.
    int SetExtSpotCmd(uint32_t command, std::span<const uint8_t> body);

    struct Screen {
        int division = kPlaces;
        std::vector<uint8_t> cameras;
        uint64_t without_signal = 0;
    };
    Screen screen() const;
    int GetExtSpotSelCam() const { return selected_; }  // -1: none
    uint16_t GetExtSpotSts() const;

    ConsoleState console;

 private:
    // Which places are shown, and what keys do with them. Keys can turn a camera even during a
    // sequence. When all places are shown at once, there is no sequence.
    struct View {
        int division = kPlaces;    // places that are shown together
        int first = 0;             // the first of them
        bool in_sequence = false;  // the next places are shown every few seconds
        bool turns_camera = false;
    };

    void Select(int division, int camera);
    void StepSequence();

    std::atomic<int> selected_ = -1;

    mutable Cs lock_;  // guards the rest
    std::array<uint8_t, kPlaces> cameras_;
    View view_;
    uint64_t without_signal_ = 0;

    Worker sequence_{0};
};

}  // namespace zn
