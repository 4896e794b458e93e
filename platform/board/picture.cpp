#include "platform/board/picture.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "platform/board/copy_rows.h"

namespace platform::board {
namespace {

constexpr int kBlack = 16, kMiddle = 128;
// libswscale writes whole vectors, also at the end of the last row.
constexpr size_t kSlack = 64;

uint8_t clipped(int value) { return std::clamp(value, 0, 255); }

// The gain that makes the picture as light as a lit room's.
double wanted_gain(const Picture& picture) {
    constexpr int kEvery = 61, kLitRoom = 96;
    constexpr double kMost = 4;
    const int pixels = picture.size().cx * picture.size().cy;
    int sum = 0, count = 0;
    for (int i = 0; i < pixels; i += kEvery, ++count) sum += picture.plane(0)[i];
    return std::clamp(kLitRoom / std::max(1.0, 1.0 * sum / count - kBlack), 1.0, kMost);
}

void adjust_light(const Picture& picture, const Adjustments& wanted, double gain) {
    const double contrast = 1.0 * wanted.contrast / Adjustments::kNeutral;
    uint8_t table[256];
    for (int y = 0; y < 256; ++y) {
        const double gained = (y - kBlack) * gain + kBlack;
        table[y] = clipped(std::lround((gained - kMiddle) * contrast) + kMiddle +
                           wanted.brightness - Adjustments::kNeutral);
    }
    std::for_each(picture.plane(0), picture.plane(1), [&](uint8_t& y) { y = table[y]; });
}

// Hue turns the plane of the colours by up to a quarter either way, saturation stretches it.
void adjust_colour(const Picture& picture, const Adjustments& wanted) {
    const double angle = (wanted.hue - Adjustments::kNeutral) * std::numbers::pi / 256;
    const double stretch = 256.0 * wanted.saturation / Adjustments::kNeutral;
    const int cosine = std::lround(std::cos(angle) * stretch);
    const int sine = std::lround(std::sin(angle) * stretch);
    uint8_t* const end = picture.plane(2);
    for (uint8_t *u = picture.plane(1), *v = end; u != end; ++u, ++v) {
        const int blue = *u - kMiddle, red = *v - kMiddle;
        *u = clipped(((blue * cosine - red * sine + 128) >> 8) + kMiddle);
        *v = clipped(((blue * sine + red * cosine + 128) >> 8) + kMiddle);
    }
}

}  // namespace

Picture::Picture(SIZE size) : size_(size), steps_{size.cx, size.cx / 2, size.cx / 2} {
    const size_t pixels = static_cast<size_t>(size.cx) * size.cy;
    const auto bytes = std::make_shared_for_overwrite<uint8_t[]>(pixels * 3 / 2 + kSlack);
    planes_ = {bytes.get(), bytes.get() + pixels, bytes.get() + pixels * 5 / 4};
    owner_ = bytes;
}

Picture Picture::clone() const {
    Picture copy(size_);
    for (int plane = 0; plane < 3; ++plane) {
        const auto [width, height] = plane_size(plane);
        copy_rows(copy.planes_[plane], width, planes_[plane], steps_[plane], width, height);
    }
    return copy;
}

std::array<Picture, 2> Picture::fields() const {
    std::array fields{*this, *this};
    for (int plane = 0; plane < 3; ++plane) {
        fields[1].planes_[plane] += steps_[plane];
        for (Picture& field : fields) field.steps_[plane] *= 2;
    }
    for (Picture& field : fields) field.size_.cy /= 2;
    return fields;
}

Picture Adjuster::apply(const Picture& picture, const Adjustments& wanted) {
    if (wanted == Adjustments{}) return picture;
    if (picture.owner() == seen_.owner() && wanted == wanted_) return adjusted_;
    seen_ = picture;
    wanted_ = wanted;
    const Picture adjusted = adjusted_ = picture.clone();
    // A jump of the gain would count as motion.
    constexpr double kStep = 0.02;
    gain_ = wanted.automatic_gain ? gain_ + (wanted_gain(adjusted) - gain_) * kStep : 1;
    adjust_light(adjusted, wanted, gain_);
    adjust_colour(adjusted, wanted);
    return adjusted;
}

}  // namespace platform::board
