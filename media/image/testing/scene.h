// Pictures as a camera would send them: a street under changing light, with noise, where cars may
// pass. For tests and benchmarks.
#pragma once

#include <algorithm>
#include <cstdint>
#include <random>
#include <vector>

#include "media/base/video_formats.h"

namespace zntest {

struct Car {
    int x, y, width, height;
};

class Scene {
 public:
    explicit Scene(uint16_t resolution)
        : format{resolution, zn::kDecodedYvu}, size(zn::frame_size(resolution)) {}

    int noise = 4;  // each sample differs by up to this much from the street
    int light = 0;  // added to the luma of the street, not of cars

    // Planar 4:2:0, Y, V, U.
    std::vector<uint8_t> frame(const std::vector<Car>& cars = {}) {
        std::vector<uint8_t> planes(zn::vdf_calc_size(format));
        uint8_t* out = planes.data();
        for (int y = 0; y < size.cy; ++y) {
            for (int x = 0; x < size.cx; ++x) {
                const int street = 60 + 80 * y / size.cy + (x / 40 + y / 30) % 2 * 20;
                *out++ = sample(is_on(cars, x, y) ? 180 : street + light);
            }
        }
        for (const int tint : {140, 110}) {
            for (int y = 0; y < size.cy; y += 2) {
                for (int x = 0; x < size.cx; x += 2)
                    *out++ = sample(is_on(cars, x, y) ? 255 - tint : tint);
            }
        }
        return planes;
    }

    const zn::VIDDATFMT format;
    const zn::SIZE size;

 private:
    static bool is_on(const std::vector<Car>& cars, int x, int y) {
        return std::any_of(cars.begin(), cars.end(), [&](const Car& car) {
            return x >= car.x && x < car.x + car.width && y >= car.y && y < car.y + car.height;
        });
    }

    uint8_t sample(int value) {
        const int deviation = static_cast<int>((random_() >> 8) % (2 * noise + 1)) - noise;
        return static_cast<uint8_t>(std::clamp(value + deviation, 16, 235));
    }

    std::minstd_rand random_;
};

}  // namespace zntest
