#include "codecs/testing/scene.h"

#include <algorithm>
#include <cmath>
#include <random>

namespace zntest {

namespace {

constexpr int kNoiseSize = 1 << 16;

struct Thing {
    int width, height;        // in sixteenths of the picture
    double x, y;              // its top left corner in picture 0, as parts of the picture's size
    double speed_x, speed_y;  // how far it moves from one picture to the next
    uint8_t colour[3];        // Y, V, U
};
constexpr Thing kThings[] = {
    {3, 4, 0.1, 0.3, 0.004, 0.001, {180, 150, 100}},
    {2, 6, 0.7, 0.5, -0.007, 0.0, {90, 110, 160}},
    {4, 2, 0.4, 0.8, 0.011, -0.002, {60, 128, 140}},
};

}  // namespace

Scene::Scene(int width, int height)
    : width_(width), height_(height), background_(width * height * 3 / 2), noise_(kNoiseSize) {
    std::minstd_rand random(1);
    for (uint8_t& value : noise_) value = static_cast<uint8_t>(random() >> 8 & 3);
    uint8_t* sample = background_.data();
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const double wall = 110 + 40 * std::sin(x * 0.031) * std::cos(y * 0.023);
            const double bricks = (x / 12 + y / 6) % 2 ? 8 : -8;
            *sample++ = static_cast<uint8_t>(wall + bricks + (random() >> 8) % 6);
        }
    for (int plane = 0; plane < 2; ++plane)
        for (int y = 0; y < height / 2; ++y)
            for (int x = 0; x < width / 2; ++x)
                *sample++ = static_cast<uint8_t>(128 + 20 * std::sin(x * 0.02 + plane + y * 0.01));
}

Picture Scene::picture(int number) const {
    Picture picture = background_;
    uint8_t* plane = picture.data();
    for (int i = 0; i < 3; ++i) {
        const int width = i ? width_ / 2 : width_, height = i ? height_ / 2 : height_;
        for (const Thing& thing : kThings) {
            const auto place = [number](double start, double speed, int size) {
                const double at = start + speed * number;
                return static_cast<int>((at - std::floor(at)) * size);
            };
            const int left = place(thing.x, thing.speed_x, width);
            const int top = place(thing.y, thing.speed_y, height);
            for (int y = top; y < std::min(top + thing.height * height / 16, height); ++y)
                for (int x = left; x < std::min(left + thing.width * width / 16, width); ++x)
                    plane[y * width + x] =
                        static_cast<uint8_t>(thing.colour[i] + ((x - left) * (y - top) / 64) % 16);
        }
        plane += width * height;
    }
    for (int i = 0, at = number * 7919; i < width_ * height_; ++i)
        picture[i] = static_cast<uint8_t>(picture[i] + noise_[at++ % kNoiseSize]);
    return picture;
}

double likeness(const uint8_t* a, const uint8_t* b, size_t size) {
    double sum = 0;
    for (size_t i = 0; i < size; ++i) sum += (a[i] - b[i]) * (a[i] - b[i]);
    return sum ? std::min(10 * std::log10(255.0 * 255.0 * static_cast<double>(size) / sum), 100.0)
               : 100.0;
}

double likeness(const Picture& a, const Picture& b) {
    return a.size() == b.size() ? likeness(a.data(), b.data(), a.size()) : 0;
}

}  // namespace zntest
