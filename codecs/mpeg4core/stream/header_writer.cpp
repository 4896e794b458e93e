#include "codecs/mpeg4core/stream/header_writer.h"

namespace zn::mpeg4 {

// Three fields: a flag that the other two are there, version 1 and priority 1.
static constexpr int kVersionBits = 1 + 4 + 3;
static constexpr uint32_t kVersion = 0b1'0001'001;

// Between the fields stand ones, so that no header looks like a start code.
void put_layer(BitWriter& bits, const Layer& layer) {
    bits.put(32, 0x1B0);
    bits.put(8, 1);  // the simple profile's first level
    bits.put(32, 0x1B5);
    bits.put(kVersionBits, kVersion);
    bits.put(4 + 1, 0b0001'0);  // video, its colours as usual
    bits.end();

    bits.put(32, kObjectStart);
    bits.put(32, 0x120);
    bits.put(1 + 8, 1);  // of the simple type
    bits.put(kVersionBits, kVersion);
    bits.put(4, 15);  // pixels of this shape:
    bits.put(8, static_cast<uint32_t>(layer.pixel.cx));
    bits.put(8, static_cast<uint32_t>(layer.pixel.cy));
    bits.put(1 + 2 + 1 + 1, 0b10110);  // 4:2:0, no B-pictures, any bit rate
    bits.put(2 + 1, 1);                // rectangular
    bits.put(16 + 1, static_cast<uint32_t>(layer.time_resolution << 1 | 1));
    bits.put(1 + 1, 1);  // pictures at any time
    bits.put(13 + 1, static_cast<uint32_t>(layer.width << 1 | 1));
    bits.put(13 + 1, static_cast<uint32_t>(layer.height << 1 | 1));
    bits.put(1 + 1 + 1, 0b010);       // not interlaced, no overlap, no sprites
    bits.put(1 + 1, 0);               // samples of 8 bits, no matrices
    bits.put(1 + 1 + 1 + 1, 0b1100);  // no complexity data, packets, partitions or scalability
    bits.end();
}

void put_group_time(BitWriter& bits, int64_t seconds) {
    const auto minutes = static_cast<uint32_t>(seconds / 60 % (24 * 60));
    bits.put(32, kGroupStart);
    bits.put(5, minutes / 60);
    bits.put(6 + 1, minutes % 60 << 1 | 1);
    bits.put(6, static_cast<uint32_t>(seconds % 60));
    bits.put(1 + 1, 0b10);  // needs nothing of the group before
    bits.end();
}

void put_picture_header(BitWriter& bits, const Layer& layer, const PictureHeader& picture) {
    const bool depends = picture.type != PictureHeader::kI;
    bits.put(32, kPictureStart);
    bits.put(2, picture.type);
    for (int i = 0; i < picture.seconds; ++i) bits.put(1, 1);
    bits.put(1 + 1, 1);
    bits.put(layer.time_bits() + 1, static_cast<uint32_t>(picture.ticks << 1 | 1));
    bits.put(1, 1);  // macroblocks follow
    if (depends) bits.put(1, static_cast<uint32_t>(picture.rounding));
    bits.put(3, 0);  // intra DC coefficients always have the codes of their own
    bits.put(layer.quantiser_bits, static_cast<uint32_t>(picture.quantiser));
    if (depends) bits.put(3, static_cast<uint32_t>(picture.forward_code));
}

}  // namespace zn::mpeg4
