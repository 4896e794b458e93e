// A picture as the board hands it out, and what can be done to one on its way.
#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "platform/types.h"

namespace platform::board {

// Planes Y, U, V; width and height are even. Copies share the bytes, so nobody changes a picture
// that was handed on.
class Picture {
 public:
    Picture() = default;
    // With tight planes, of undefined content.
    explicit Picture(SIZE size);
    // Shares the samples at `planes`, which `owner` keeps alive. `steps` has the bytes from each
    // row of a plane to the next.
    Picture(SIZE size, const std::array<uint8_t*, 3>& planes, const std::array<int, 3>& steps,
            std::shared_ptr<const void> owner)
        : size_(size), planes_(planes), steps_(steps), owner_(std::move(owner)) {}

    Picture clone() const;  // with tight planes
    // A new picture that shares these bytes, for a camera whose next picture looks the same. It has
    // an owner of its own, because pictures are told apart by their owners.
    Picture renewed() const { return {size_, planes_, steps_, std::make_shared<Picture>(*this)}; }
    // The even rows of all three planes, and the odd ones.
    std::array<Picture, 2> fields() const;

    explicit operator bool() const { return owner_ != nullptr; }
    SIZE size() const { return size_; }
    SIZE plane_size(int plane) const { return plane ? SIZE{size_.cx / 2, size_.cy / 2} : size_; }
    uint8_t* plane(int plane) const { return planes_[plane]; }
    int step(int plane) const { return steps_[plane]; }
    const std::shared_ptr<const void>& owner() const { return owner_; }

 private:
    SIZE size_{};
    std::array<uint8_t*, 3> planes_{};
    std::array<int, 3> steps_{};
    std::shared_ptr<const void> owner_;
};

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
    Picture seen_, adjusted_;  // the last one, which may come again
    Adjustments wanted_;
    double gain_ = 1;
};

}  // namespace platform::board
