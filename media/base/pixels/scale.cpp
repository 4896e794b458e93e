#include "media/base/pixels/scale.h"

#include <cstring>
#include <vector>

namespace zn {
namespace {

// A row of bytes that no other pointer of the function reaches, so that the compiler may use
// vectors.
using Out = uint8_t* __restrict;

struct Plane {
    uint8_t* start;
    int width, height, stride;  // width and stride in bytes

    uint8_t* row(int y) const { return start + static_cast<int64_t>(y) * stride; }
};

void copy(Plane target, Plane source) {
    if (target.stride == target.width && source.stride == source.width) {
        std::memcpy(target.start, source.start, static_cast<size_t>(source.width) * source.height);
        return;
    }
    for (int y = 0; y < source.height; ++y) std::memcpy(target.row(y), source.row(y), source.width);
}

void average(const uint8_t* a, const uint8_t* b, Out out, int count) {
    for (int i = 0; i < count; ++i) out[i] = static_cast<uint8_t>((a[i] + b[i]) / 2);
}

// Puts the mean of two neighbours between them; the last one is repeated.
void widen(const uint8_t* in, Out out, int count) {
    for (int i = 0; i < count - 1; ++i) {
        out[2 * i] = in[i];
        out[2 * i + 1] = static_cast<uint8_t>((in[i] + in[i + 1]) / 2);
    }
    out[2 * count - 2] = out[2 * count - 1] = in[count - 1];
}

// Planar: each plane is scaled by itself.

// Turns each block of kAcross x kDown samples into one sample, their mean.
template <int kAcross, int kDown>
void shrink_plane(Plane target, Plane source) {
    for (int y = 0; y < target.height; ++y) {
        const uint8_t* const in = source.row(y * kDown);
        const Out out = target.row(y);
        for (int x = 0; x < target.width; ++x) {
            int sum = 0;
            for (int row = 0; row < kDown; ++row) {
                for (int i = 0; i < kAcross; ++i) sum += in[row * source.stride + x * kAcross + i];
            }
            out[x] = static_cast<uint8_t>(sum / (kAcross * kDown));
        }
    }
}

void widen_plane(Plane target, Plane source) {
    for (int y = 0; y < source.height; ++y) widen(source.row(y), target.row(y), source.width);
}

// The even rows are there already. Every odd one becomes the mean of its neighbours, and the last
// one repeats the row above it.
void fill_odd_rows(Plane target) {
    for (int y = 1; y + 1 < target.height; y += 2)
        average(target.row(y - 1), target.row(y + 1), target.row(y), target.width);
    std::memcpy(target.row(target.height - 1), target.row(target.height - 2), target.width);
}

Plane even_rows(Plane target) {
    return {target.start, target.width, target.height / 2, 2 * target.stride};
}

void heighten_plane(Plane target, Plane source) {
    copy(even_rows(target), source);
    fill_odd_rows(target);
}

void double_plane(Plane target, Plane source) {
    widen_plane(even_rows(target), source);
    fill_odd_rows(target);
}

// Packed: groups of Y, U, Y, V. A group is worked on as one number, the first Y lowest. Where every
// other byte is masked out, the rest have room for sums.

constexpr uint32_t kEveryOther = 0xFF00FF;  // both Y, or U and V when they are shifted there

uint32_t load_group(const uint8_t* in) {
    uint32_t group;
    std::memcpy(&group, in, sizeof group);
    return group;
}

void store_group(Out out, uint32_t group) { std::memcpy(out, &group, sizeof group); }

// The two Y of a group, and its U and V.
struct Halves {
    uint32_t luma = 0, chroma = 0;
};

// The one group that stands for kAcross groups.
template <int kAcross>
Halves shrink_groups(const uint8_t* in) {
    uint32_t left = 0, right = 0, chroma = 0;
    for (int i = 0; i < kAcross; ++i) {
        const uint32_t group = load_group(in + 4 * i);
        (i < kAcross / 2 ? left : right) += group & kEveryOther;
        chroma += group >> 8 & kEveryOther;
    }
    // All luma of the left half gives the first Y, that of the right half the second.
    const uint32_t luma = ((left + (left >> 16)) & 0xFFFF) | ((right + (right << 16)) & 0xFFFF0000);
    return {luma / kAcross & kEveryOther, chroma / kAcross & kEveryOther};
}

// Each row is rounded by itself, then the mean of the rows.
template <int kAcross, int kDown>
void shrink_packed(Plane target, Plane source) {
    for (int y = 0; y < target.height; ++y) {
        const Out out = target.row(y);
        for (int x = 0; x < target.width; x += 4) {
            Halves sum;
            for (int row = 0; row < kDown; ++row) {
                const auto [luma, chroma] =
                    shrink_groups<kAcross>(source.row(y * kDown + row) + x * kAcross);
                sum.luma += luma;
                sum.chroma += chroma;
            }
            const uint32_t luma = sum.luma / kDown & kEveryOther;
            const uint32_t chroma = sum.chroma / kDown & kEveryOther;
            store_group(out + x, luma | chroma << 8);
        }
    }
}

// The mean of each byte of `a` and `b`.
uint32_t mean(uint32_t a, uint32_t b) { return (a & b) + ((a ^ b) >> 1 & 0x7F7F7F7F); }

// Writes the two groups that `group` becomes. `next` is the group after it in the source.
void widen_group(uint32_t group, uint32_t next, Out out) {
    const uint32_t second_luma = group >> 16;
    store_group(out, (group & 0xFF00FFFF) | (mean(group, second_luma) & 0xFF) << 16);
    store_group(out + 4, (mean(group, next) & 0xFF00FF00) | (second_luma & 0xFF) |
                             (mean(second_luma, next) & 0xFF) << 16);
}

void widen_packed_row(const uint8_t* in, Out out, int width) {
    const int last = width - 4;
    for (int x = 0; x < last; x += 4)
        widen_group(load_group(in + x), load_group(in + x + 4), out + 2 * x);
    const uint32_t group = load_group(in + last);
    widen_group(group, (group & ~0xFFu) | (group >> 16 & 0xFF), out + 2 * last);
}

void widen_packed(Plane target, Plane source) {
    for (int y = 0; y < source.height; ++y)
        widen_packed_row(source.row(y), target.row(y), source.width);
}

void double_packed(Plane target, Plane source) {
    widen_packed(even_rows(target), source);
    std::vector<uint8_t> between(source.width);
    for (int y = 0; y + 1 < source.height; ++y) {
        average(source.row(y), source.row(y + 1), between.data(), source.width);
        widen_packed_row(between.data(), target.row(2 * y + 1), source.width);
    }
    std::memcpy(target.row(target.height - 1), target.row(target.height - 2), target.width);
}

// A side's ratio: 2 doubled, 1 equal, -2 halved, -4 quartered, 0 anything else.
int ratio(int64_t target, int64_t source) {
    return target == source       ? 1
           : target == 2 * source ? 2
           : source == 2 * target ? -2
           : source == 4 * target ? -4
                                  : 0;
}

struct Scaler {
    int across, down;
    void (*planar)(Plane target, Plane source);
    void (*packed)(Plane target, Plane source);  // null: not offered
};

constexpr Scaler kScalers[] = {
    {1, 1, copy, copy},
    {1, 2, heighten_plane, heighten_plane},
    {1, -2, shrink_plane<1, 2>, nullptr},
    {1, -4, shrink_plane<1, 4>, nullptr},
    {2, 1, widen_plane, widen_packed},
    {2, 2, double_plane, double_packed},
    {-2, 1, shrink_plane<2, 1>, shrink_packed<2, 1>},
    {-2, -2, shrink_plane<2, 2>, shrink_packed<2, 2>},
    {-4, 1, shrink_plane<4, 1>, shrink_packed<4, 1>},
    {-4, -2, shrink_plane<4, 2>, shrink_packed<4, 2>},
    {-4, -4, shrink_plane<4, 4>, shrink_packed<4, 4>},
};

bool is_valid(const _YSBUFDESC* picture) {
    return picture && picture->buf && picture->width > 0 && picture->height > 0 &&
           picture->stride > 0;
}

const Scaler* find_scaler(const _YSBUFDESC* target, const _YSBUFDESC* source) {
    if (!is_valid(target) || !is_valid(source)) return nullptr;
    const int across = ratio(target->width, source->width);
    const int down = ratio(target->height, source->height);
    for (const Scaler& scaler : kScalers) {
        if (scaler.across == across && scaler.down == down) return &scaler;
    }
    return nullptr;
}

Plane plane_of(const _YSBUFDESC& picture, int i) {
    const int part = i == 0 ? 1 : 2;
    return {picture.plane[i], picture.width / part, picture.height / part, picture.stride / part};
}

Plane packed_of(const _YSBUFDESC& picture) {
    return {picture.buf, 2 * picture.width, picture.height, picture.stride};
}

// Drops the const because a target has the same type. The scalers only read from a source.
_YSBUFDESC picture_at(const uint8_t* start, int32_t width, int32_t height, int32_t stride) {
    uint8_t* const luma = const_cast<uint8_t*>(start);
    _YSBUFDESC picture = {luma, {}, width, height, stride};
    if (!is_valid(&picture)) return picture;
    picture.plane[0] = luma;
    picture.plane[1] = luma + static_cast<int64_t>(height) * stride;
    picture.plane[2] = picture.plane[1] + static_cast<int64_t>(height / 2) * (stride / 2);
    return picture;
}

}  // namespace

int scaleb_yuv422(const _YSBUFDESC* target, const _YSBUFDESC* source) {
    const Scaler* const scaler = find_scaler(target, source);
    if (!scaler || !scaler->packed || target->width % 2 || source->width % 2) return 0;
    scaler->packed(packed_of(*target), packed_of(*source));
    return 1;
}

int scaleb_yv12(const _YSBUFDESC* target, const _YSBUFDESC* source) {
    const Scaler* const scaler = find_scaler(target, source);
    if (!scaler) return 0;
    for (int i = 0; i < 3; ++i) {
        const Plane to = plane_of(*target, i), from = plane_of(*source, i);
        if (from.width && from.height) scaler->planar(to, from);
    }
    return 1;
}

int scaleb_yuv422(const _YSDESC* both) {
    return both ? scaleb_yuv422(&both->target, &both->source) : 0;
}

int scaleb_yv12(const _YSDESC* both) {
    return both ? scaleb_yv12(&both->target, &both->source) : 0;
}

int scaleb_yuv422(uint8_t* target, int32_t target_width, int32_t target_height,
                  int32_t target_stride, const uint8_t* source, int32_t source_width,
                  int32_t source_height, int32_t source_stride) {
    const _YSDESC both = {picture_at(target, target_width, target_height, target_stride),
                          picture_at(source, source_width, source_height, source_stride)};
    return scaleb_yuv422(&both);
}

int scaleb_yv12(uint8_t* target, int32_t target_width, int32_t target_height, int32_t target_stride,
                const uint8_t* source, int32_t source_width, int32_t source_height,
                int32_t source_stride) {
    const _YSDESC both = {picture_at(target, target_width, target_height, target_stride),
                          picture_at(source, source_width, source_height, source_stride)};
    return scaleb_yv12(&both);
}

}  // namespace zn
