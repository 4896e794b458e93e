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

// What the watch console on this PC tells of itself: keypads go by it.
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
        kSelect = 0x6000,  // body: i32 division, i32 camera; a camera below 0 asks for the division
        kLeavePtz = 0x8018,
        kEnterPtz = 0xA000,
    };

    SpotMonitor();

    // Another division begins with the first place; the same one again shows the next places.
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
    uint16_t GetExtSpotSts() const { return status_; }

    ConsoleState console;

 private:
    void RunSequence(bool on);
    void Select(int division, int camera);

    std::atomic<int> selected_ = -1;
    std::atomic<uint16_t> status_ = kSpotStill;

    mutable Cs lock_;  // guards the rest
    std::array<uint8_t, kPlaces> cameras_;
    int division_ = kPlaces, first_ = 0;
    uint64_t without_signal_ = 0;
    bool in_sequence_ = false;

    Worker sequence_{0};
};

}  // namespace zn
