/*
 * Works on a copy of a decoded picture, so the original stays as it was. The built-in kinds either
 * repeat the lines of one field over the other or replace one field by the mean of its neighbours;
 * the remaining kind hands the copy to a plug-in. Choosing the kind also loads or frees that
 * plug-in, so it must come before the pictures.
 */
#include "client/media/display/drawing/deinterlacer.h"

#include <algorithm>
#include <utility>

#include "client/media/display/display.h"
#include "media/base/video_formats.h"
#include "services/runtime/codec_loading.h"

namespace zn {
namespace {

constexpr ZNGUID kPluginType{
    0x278FA989, 0x316F, 0x478D, {0x8A, 0xE2, 0x63, 0xD8, 0x79, 0x34, 0x7A, 0x50}};
constexpr int kPluginMode = 3;

// The low four bits of the resolution decide: 0x1114 has two fields, 0x1112 has not.
bool has_two_fields(VIDDATFMT format) { return (format.resolution & 0xF) == 4; }

// In each pair of lines, copies the line `kept` (0 or 1) over the other one.
void double_lines(uint8_t* plane, int width, int height, int kept) {
    for (int y = 0; y + 1 < height; y += 2) {
        std::copy_n(plane + (y + kept) * width, width, plane + (y + 1 - kept) * width);
    }
}

void double_lines(uint8_t* picture, SIZE size, int kept) {
    double_lines(picture, size.cx, size.cy, kept);
    // Each plane has half the width and half the height, so together they make size.cy lines of
    // half width.
    double_lines(picture + size.cx * size.cy, size.cx / 2, size.cy, kept);  // both chroma planes
}

// Every second line from `first` on becomes the mean of its neighbours.
void blend_lines(uint8_t* luma, SIZE size, int first) {
    // Reads the lines above and below, so `first` must be at least 1, and the last line is left
    // alone.
    for (int y = first; y + 1 < size.cy; y += 2) {
        uint8_t* line = luma + y * size.cx;
        for (int x = 0; x < size.cx; ++x) line[x] = (line[x - size.cx] + line[x + size.cx]) >> 1;
    }
}

void copy_line_down(uint8_t* luma, int width, int y) {
    std::copy_n(luma + y * width, width, luma + (y + 1) * width);
}

}  // namespace

Deinterlacer::~Deinterlacer() { set_kind(MdDisp::kDeintNone); }

void Deinterlacer::set_kind(int kind) {
    kind_ = kind;
    if (kind == MdDisp::kDeintPlugin) {
        // A plug-in that failed to load is null, so setting the kind again tries once more.
        if (plugin_) return;
        plugin_ = znafLoadDeintFilter(u"deint", &kPluginType);
        if (plugin_) plugin_->Create();
    } else if (plugin_) {
        plugin_->Destroy();
        delete std::exchange(plugin_, nullptr);
    }
}

SharedBytes Deinterlacer::apply(const std::vector<uint8_t>& original, VIDDATFMT format) {
    const bool own = kind_ >= MdDisp::kDeintOddLines && kind_ <= MdDisp::kDeintBlendEven;
    // The plug-in exists only while its kind is set, so the default case below never meets a null
    // one.
    if (!has_two_fields(format) || !(own || plugin_)) return nullptr;
    const SIZE size = frame_size(format.resolution);
    std::vector<uint8_t> picture = original;
    switch (kind_) {
        case MdDisp::kDeintOddLines:
            double_lines(picture.data(), size, 1);
            break;
        case MdDisp::kDeintEvenLines:
            double_lines(picture.data(), size, 0);
            break;
        case MdDisp::kDeintBlendOdd:
            copy_line_down(picture.data(), size.cx, 0);
            blend_lines(picture.data(), size, 2);
            break;
        case MdDisp::kDeintBlendEven:
            blend_lines(picture.data(), size, 1);
            // The last line has no neighbour below to blend with, so it repeats the one above.
            copy_line_down(picture.data(), size.cx, size.cy - 2);
            break;
        default:
            DeintFilter::tagField field{picture.data(), size.cx,     size.cy,
                                        size.cx,        kDecodedYvu, kPluginMode};
            plugin_->Deinterlacing(&field);
    }
    return share_bytes(std::move(picture));
}

}  // namespace zn
