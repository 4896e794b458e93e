// What the settings of all cameras mean together: the frames that the capture board has for each,
// and the room that their recordings take. Plain arithmetic.
#pragma once

#include <vector>

#include "common/types.h"

namespace zn {

// How one camera is recorded, or sent to other PCs.
struct CameraRates {
    bool used = true;
    int rate = 1;                          // frames a second
    int emergency_rate = 1;                // the same in an emergency
    uint16_t resolution = 0, quality = 0;  // codes
    int hours = 24;                        // a day, in the storage calculator
    bool operator==(const CameraRates&) const = default;
};

// Cameras share the board: those that are used get what it can deliver, as the recorder plans it.
// Answers the most that each could have, 0 for the others. `chips` and their inputs are the
// board's.
struct Board {
    int chips = 4, inputs = 4;
};
std::vector<int> share_board(std::vector<CameraRates>& cameras, Board board);

// GB that the used cameras fill in a day of restless, noisy pictures.
double gigabytes_a_day(const std::vector<CameraRates>& cameras);
// What was measured of a busy street by day.
double street_gigabytes_a_day(const std::vector<CameraRates>& cameras);

// How long a disk lasts.
struct DiskTime {
    double total_hours = 0;  // 0 for less than a day
    int months = 0, days = 0;
    double hours = 0;  // beside months and days
};
DiskTime time_of_disk(double gigabytes, double a_day);

}  // namespace zn
