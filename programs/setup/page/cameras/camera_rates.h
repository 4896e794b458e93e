// Calculates what the settings of all cameras come to: the frames that the capture board has for
// each, and the room that their recordings take.
#pragma once

#include <vector>

#include "common/types.h"

namespace zn {

// How one camera is recorded, or sent to other PCs.
struct CameraRates {
    bool used = true;
    int rate = 1;                          // frames a second
    int emergency_rate = 1;                // the same in an emergency
    uint16_t resolution = 0, quality = 0;  // codes, see pictures.h
    int hours = 24;                        // recorded hours a day, for the storage calculator
    bool operator==(const CameraRates&) const = default;
};

// The capture board, which all cameras share: its chips, and the inputs of each.
struct Board {
    int chips = 4, inputs = 4;
};
// Lowers the rates of the used cameras to what the board can deliver, as the recorder plans it.
// Returns the highest rate that each of them could have, 0 for the others.
std::vector<int> share_board(std::vector<CameraRates>& cameras, Board board);

// GB that the used cameras fill in a day of restless, noisy pictures.
double gigabytes_a_day(const std::vector<CameraRates>& cameras);
// The same for a busy street by day, as it was measured.
double street_gigabytes_a_day(const std::vector<CameraRates>& cameras);

// How long a disk lasts.
struct DiskTime {
    // The whole time in hours; 0 below a day, because `hours` is the whole time then.
    double total_hours = 0;
    int months = 0, days = 0;
    double hours = 0;  // in addition to months and days
};
DiskTime time_of_disk(double gigabytes, double a_day);

}  // namespace zn
