#include "programs/playback/display/zoom.h"

#include <algorithm>

namespace zn {

using platform::operator+;
using platform::operator-;

namespace {

constexpr float kStep = 0.5f, kLeast = 1, kMost = 5;

// Multiplies in double precision: in single precision, 54 × 3.5 / 1.5 comes out a pixel short.
int times(int length, double factor) { return static_cast<int>(length * factor); }

SIZE scaled(SIZE size, Zoom::Factors by, double rounding = 0) {
    return {static_cast<int>(size.cx * double{by.x} + rounding),
            static_cast<int>(size.cy * double{by.y} + rounding)};
}

Zoom::Factors ratio(SIZE size, SIZE picture) {
    return {static_cast<float>(size.cx) / picture.cx, static_cast<float>(size.cy) / picture.cy};
}

}  // namespace

void Zoom::fit(const Scene& scene) {
    offset_ = {};
    scale_ = {0, 0};
    fill_view(scene, scene.control);
}

void Zoom::enlarge(const Scene& scene) {
    base_ = {base_.x + kStep, base_.y + kStep};
    if (fills_control_ || base_.x > kMost || base_.y > kMost) *this = {};
    fill_view(scene, scaled(scene.picture, base_));
}

void Zoom::zoom_in(const Scene& scene, POINT at) {
    const Factors before = scale_;
    if (scale_.x < kMost && scale_.y < kMost) scale_ = {scale_.x + kStep, scale_.y + kStep};
    scale_ = {std::max(scale_.x, kLeast), std::max(scale_.y, kLeast)};
    keep_point(scene, at, before);
}

void Zoom::zoom_out(const Scene& scene, POINT at) {
    const Factors before = scale_;
    scale_ = {std::clamp(scale_.x - kStep, kLeast, kMost),
              std::clamp(scale_.y - kStep, kLeast, kMost)};
    // The last step shows the whole picture, with the factors base_. For a picture twice as large
    // as its control, these are 0.5, and zooming out goes from 1.5 straight to 0.5.
    if (scale_.x <= std::max(base_.x, kLeast) || scale_.y <= std::max(base_.y, kLeast))
        scale_ = base_;
    keep_point(scene, at, before);
}

void Zoom::pan(const Scene& scene, POINT from, POINT to) {
    offset_ = offset_ + POINT{times(from.x - to.x, scale_.x), times(from.y - to.y, scale_.y)};
    keep_inside(scene.picture);
}

void Zoom::keep_point(const Scene& scene, POINT at, Factors before) {
    const POINT inside{at.x - scene.shown.left, at.y - scene.shown.top};
    offset_ = POINT{times(offset_.x + inside.x, double{scale_.x} / before.x),
                    times(offset_.y + inside.y, double{scale_.y} / before.y)} -
              inside;
    view_ = scaled(scene.picture, base_, 0.5);
    keep_inside(scene.picture);
}

// Gives the view this size. If one side of that reaches the control's, the view fills the whole
// control instead. Enlarges the picture if it would not fill the view.
void Zoom::fill_view(const Scene& scene, SIZE view) {
    fills_control_ = view.cx >= scene.control.cx || view.cy >= scene.control.cy;
    view_ = fills_control_ ? scene.control : view;
    if (fills_control_) base_ = ratio(view_, scene.picture);
    const SIZE whole = scaled(scene.picture, scale_);
    if (whole.cx <= view_.cx || whole.cy <= view_.cy) scale_ = ratio(view_, scene.picture);
    keep_inside(scene.picture);
}

void Zoom::keep_inside(SIZE picture) {
    const SIZE whole = scaled(picture, scale_);
    offset_ = {std::clamp(offset_.x, 0, std::max(whole.cx - view_.cx, 0)),
               std::clamp(offset_.y, 0, std::max(whole.cy - view_.cy, 0))};
}

}  // namespace zn
