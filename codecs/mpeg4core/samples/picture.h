// A decoded picture: three planes with a margin around them, which continues the outermost samples,
// so that vectors may point a little outside.
#pragma once

#include <cstdint>
#include <vector>

namespace zn::mpeg4 {

struct Plane {
    uint8_t* origin;  // the top left sample, inside the margin
    int stride;
    int width, height;
    int margin;  // rows above and below

    // Every second row.
    Plane field(int bottom) const {
        return {origin + bottom * stride, stride * 2, width, height / 2, margin / 2};
    }
};

class Picture {
 public:
    // Black. Sizes are those of whole macroblocks.
    Picture(int width, int height);
    Picture(Picture&&) = default;

    const Plane& plane(int i) const { return planes_[i]; }  // Y, U, V
    void extend_margins();
    // Has the processor fetch one macroblock's share of that row of them. With many cameras no
    // picture is still in its cache, and it cannot foresee a walk along sixteen rows at once.
    // Unless it is inlined, the compiler takes it for a function without effect and drops it.
    [[gnu::always_inline]] void prefetch(int column, int row) const {
        constexpr int kCacheLine = 64;
        const auto share = [&](const Plane& plane, int side) {
            return plane.origin + side * (row * plane.stride + column * side);
        };
        for (int i = 0; i < 16 * 16; i += kCacheLine) __builtin_prefetch(share(planes_[0], 16) + i);
        for (const int i : {1, 2}) __builtin_prefetch(share(planes_[i], 8));
    }
    // The top left part, as tight planes in the order Y, V, U; black where the picture ends before.
    void copy_to(uint8_t* target, int width, int height) const;

 private:
    std::vector<uint8_t> samples_;
    Plane planes_[3];
};

}  // namespace zn::mpeg4
