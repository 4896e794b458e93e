#include "codecs/mpeg4core/stream/stream_headers.h"

#include <algorithm>
#include <bit>

#include "codecs/mpeg4core/stream/scan_orders.h"

namespace zn::mpeg4 {

namespace {

constexpr Matrix kDefaultIntra = {
    8,  17, 18, 19, 21, 23, 25, 27,  //
    17, 18, 19, 21, 23, 25, 27, 28,  //
    20, 21, 22, 23, 24, 26, 28, 30,  //
    21, 22, 23, 24, 26, 28, 30, 32,  //
    22, 23, 24, 26, 28, 30, 32, 35,  //
    23, 24, 26, 28, 30, 32, 35, 38,  //
    25, 26, 28, 30, 32, 35, 38, 41,  //
    27, 28, 30, 32, 35, 38, 41, 45,
};
constexpr Matrix kDefaultInter = {
    16, 17, 18, 19, 20, 21, 22, 23,  //
    17, 18, 19, 20, 21, 22, 23, 24,  //
    18, 19, 20, 21, 22, 23, 24, 25,  //
    19, 20, 21, 22, 23, 24, 26, 27,  //
    20, 21, 22, 23, 25, 26, 27, 28,  //
    21, 22, 23, 24, 26, 27, 28, 30,  //
    22, 23, 24, 26, 27, 28, 30, 31,  //
    23, 24, 25, 27, 28, 30, 31, 33,
};

// A list that ends early repeats its last value.
void read_matrix(BitReader& bits, Matrix& matrix) {
    uint8_t last = 8;
    bool ended = false;
    for (const uint8_t position : kZigzag) {
        const auto value = static_cast<uint8_t>(ended ? 0 : bits.get(8));
        ended = value == 0;
        if (!ended) last = value;
        matrix[position] = last;
    }
}

void read_quantisation(BitReader& bits, Layer& layer) {
    layer.quantiser_bits = 5;
    if (bits.flag()) {
        layer.quantiser_bits = static_cast<int>(bits.get(4));
        bits.skip(4);  // bits of a sample
    }
    layer.weighted = bits.flag();
    if (!layer.weighted) return;
    if (bits.flag()) read_matrix(bits, layer.intra_matrix);
    if (bits.flag()) read_matrix(bits, layer.inter_matrix);
}

void read_pixel_shape(BitReader& bits, Layer& layer) {
    constexpr uint32_t kOwn = 15;
    constexpr platform::SIZE kKnown[kOwn] = {{}, {}, {12, 11}, {10, 11}, {16, 11}, {40, 33}};
    const uint32_t shape = bits.get(4);
    if (shape < kOwn) return void(layer.pixel = kKnown[shape]);
    layer.pixel.cx = static_cast<int>(bits.get(8));
    layer.pixel.cy = static_cast<int>(bits.get(8));
}

void skip_buffer_parameters(BitReader& bits) {
    if (!bits.flag()) return;
    bits.skip(15 + 1 + 15 + 1);  // bit rate
    bits.skip(15 + 1 + 3);       // buffer size
    bits.skip(11 + 1 + 15 + 1);  // buffer occupancy
}

}  // namespace

Layer::Layer() : intra_matrix(kDefaultIntra), inter_matrix(kDefaultInter) {}

int Layer::time_bits() const {
    return std::max<int>(1,
                         std::bit_width(static_cast<unsigned>(std::max(time_resolution, 1) - 1)));
}

Refusal read_layer(BitReader& bits, Layer& layer) {
    enum Shape { kRectangular };
    Layer read = layer;

    bits.skip(32);  // start code of the object
    if (bits.show(28) != 0x0000012) return Refusal::kNoLayer;
    bits.skip(32);
    bits.skip(1 + 8);  // random access, object type
    int version = 1;
    if (bits.flag()) {
        version = static_cast<int>(bits.get(4));
        bits.skip(3);  // priority
    }
    read_pixel_shape(bits, read);
    if (bits.flag()) {     // control parameters
        bits.skip(2 + 1);  // chroma format, low delay
        skip_buffer_parameters(bits);
    }
    if (bits.get(2) != kRectangular) return Refusal::kTool;
    bits.skip(1);
    read.time_resolution = static_cast<int>(bits.get(16));
    bits.skip(1);
    if (bits.flag()) bits.skip(read.time_bits());  // fixed time between pictures
    bits.skip(1);
    read.width = static_cast<int>(bits.get(13));
    bits.skip(1);
    read.height = static_cast<int>(bits.get(13));
    bits.skip(1);
    read.interlaced = bits.flag();
    bits.skip(1);  // overlapped motion compensation: encoders announce it and don't use it
    bits.skip(version == 1 ? 1 : 2);  // sprites
    read_quantisation(bits, read);
    if (version != 1 && bits.flag()) return Refusal::kTool;  // vectors of quarter samples
    read.complexity_data = !bits.flag();
    read.may_have_packets = !bits.flag();
    if (bits.flag()) return Refusal::kTool;
    // A flag for scalability. From version 2 on, flags for back channel and reduced resolution
    // stand before it.
    const int extensions = version == 1 ? 1 : 3;
    if (bits.get(extensions)) return Refusal::kScalability;

    layer = read;
    return Refusal::kNone;
}

int read_group_time(BitReader& bits) {
    bits.skip(32);
    const int hours = static_cast<int>(bits.get(5));
    const int minutes = static_cast<int>(bits.get(6));
    bits.skip(1);
    const int seconds = static_cast<int>(bits.get(6));
    bits.skip(1 + 1);  // closed group, broken link
    return (hours * 60 + minutes) * 60 + seconds;
}

// Returns the lowest quantiser with which the first coefficient of an intra block has no code of
// its own any more, but is coded like the others.
static int intra_codes_end(uint32_t choice) {
    constexpr int kNever = 32, kAlways = 0;
    if (choice == 0) return kNever;
    return choice == 7 ? kAlways : 11 + 2 * static_cast<int>(choice);
}

static bool has_packets(BitReader bits) {
    for (bits.align(); !bits.at_end(); bits.skip(8)) {
        // The marker of a packet begins with 16 to 22 zeros, a start code with 23.
        const uint32_t next = bits.show(24);
        if (next <= 0xFF) return next > 1;
    }
    return false;
}

Refusal read_picture_header(BitReader& bits, const Layer& layer, PictureHeader& picture) {
    bits.align();
    if (bits.get(32) != kPictureStart) return Refusal::kNoPicture;
    picture.type = static_cast<PictureHeader::Type>(bits.get(2));
    while (bits.flag()) ++picture.seconds;
    bits.skip(1);
    picture.ticks = static_cast<int>(bits.get(layer.time_bits()));
    bits.skip(1);
    picture.coded = bits.flag();
    if (!picture.coded) return Refusal::kNone;

    if (picture.type == PictureHeader::kP) picture.rounding = bits.flag();
    if (layer.complexity_data) return Refusal::kComplexityData;
    const int coarse = intra_codes_end(bits.get(3));
    if (layer.interlaced) {
        picture.top_field_first = bits.flag();
        picture.alternate_scan = bits.flag();
    }
    picture.quantiser = std::clamp<int>(static_cast<int>(bits.get(layer.quantiser_bits)), 1, 31);
    if (picture.quantiser >= coarse) return Refusal::kTool;
    if (picture.type != PictureHeader::kI)
        picture.forward_code = std::max<int>(static_cast<int>(bits.get(3)), 1);
    if (picture.type == PictureHeader::kB)
        picture.backward_code = std::max<int>(static_cast<int>(bits.get(3)), 1);
    return layer.may_have_packets && has_packets(bits) ? Refusal::kTool : Refusal::kNone;
}

}  // namespace zn::mpeg4
