// A picture as the board hands it out, and what can be done to one on its way.
#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "platform/types.h"

namespace platform::board {

// Planes Y, U, V, tight; width and height are even. Copies share the bytes, so nobody changes a
// picture that was handed on.
class Picture {
 public:
    Picture() = default;
    explicit Picture(SIZE size);  // of undefined content

    Picture clone() const;
    explicit operator bool() const { return bytes_ != nullptr; }
    SIZE size() const { return size_; }
    SIZE plane_size(int plane) const { return plane ? SIZE{size_.cx / 2, size_.cy / 2} : size_; }
    size_t length() const { return static_cast<size_t>(size_.cx) * size_.cy * 3 / 2; }
    uint8_t* plane(int plane) const;

 private:
    SIZE size_{};
    std::shared_ptr<uint8_t[]> bytes_;
};

// The even rows of all three planes, and the odd ones.
std::array<Picture, 2> fields_of(const Picture& whole);

struct Adjustments {
    static constexpr int kNeutral = 127;
    int brightness = kNeutral, contrast = kNeutral, hue = kNeutral, saturation = kNeutral;
    bool automatic_gain = false;
    bool operator==(const Adjustments&) const = default;
};

// One for each camera: the automatic gain follows its light slowly.
class Adjuster {
 public:
    Picture apply(const Picture& picture, const Adjustments& wanted);

 private:
    double gain_ = 1;
};

}  // namespace platform::board
