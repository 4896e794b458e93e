// The sequence in which a capture chip switches between its cameras during one second. Only tests
// and programs outside the suite ask for it, with FrmRateControl::GetPathReg.
//
// 60 bytes (PAL: 50). Each byte stands for two fields, and each nibble names the channel of one. A
// field here is a quarter of a full picture, such as 360 x 240 of 720 x 480:
//
//     01        cameras 0 and 1, one field each    (size class 2)
//     22        camera 2, two fields side by side  (class 3)
//     33 33     camera 3, a full picture: 4 fields (class 4)
//
// Fields that nobody needs carry a channel that no camera of this path has.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace zn {

struct PathCamera {
    int32_t camera;
    uint16_t resolution;  // a resolution code
    int rate;             // pictures a second
    int max_rate;
};

constexpr int size_class(uint16_t resolution) { return resolution & 0xF; }
constexpr bool is_ntsc(uint16_t resolution) { return resolution & 0x100; }
constexpr bool is_pal(uint16_t resolution) { return resolution & 0x200; }

// The pattern of a path; empty when it has no cameras. `max_cameras` is how many it could have.
// With 16 cameras no channel is left for unneeded fields, so the pattern is one round of all
// cameras, whatever their rates.
std::vector<uint8_t> path_pattern(std::span<const PathCamera> cameras, int max_cameras);

}  // namespace zn
