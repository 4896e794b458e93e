// What the headers of an MPEG-4 stream say, as far as decoding depends on it.
//
//     00 00 01 00 (object)  00 00 01 20 (layer) ...   before key pictures: size, quantisation
//     00 00 01 B3 (group) ...                         sometimes: a time that pictures count from
//     00 00 01 B6 (picture) ...                       then its macroblocks
#pragma once

#include <array>

#include "codecs/mpeg4core/stream/bit_reader.h"
#include "platform/types.h"

namespace zn::mpeg4 {

enum StartCode : uint32_t {
    kObjectStart = 0x100,
    kGroupStart = 0x1B3,
    kPictureStart = 0x1B6,
};

// Why a block of the stream (one picture with the headers before it) is refused.
enum class Refusal {
    kNone = 0,
    kNoPicture = 3,  // no start code of a picture where one belongs
    kNoLayer = 101,  // an object without a layer
    // The stream uses what this decoder can't read: pictures that are no rectangles, data
    // partitioning, packets, vectors of quarter samples, or intra blocks whose first coefficient is
    // coded like the others.
    kTool = 102,
    kScalability = 103,     // or another tool that changes the headers of pictures
    kSize = 105,            // the stream's pictures are larger than was announced, or have no size
    kComplexityData = 108,  // the header of each picture holds estimates of the decoding effort
    kNoReference = 109,     // the picture depends on another that was not decoded
};

using Matrix = std::array<uint8_t, 64>;  // in raster order

struct Layer {
    int time_resolution = 15;  // ticks a second
    int width = 0, height = 0;
    // The shape of a pixel, in numbers up to 255. {0, 0} when the stream says "square", because
    // many encoders write that when they don't know the shape.
    platform::SIZE pixel{};
    bool interlaced = false;
    int quantiser_bits = 5;
    bool weighted = false;  // quantisation with the matrices
    Matrix intra_matrix;
    Matrix inter_matrix;
    bool complexity_data = false;
    bool may_have_packets = false;

    Layer();  // what holds for a stream that begins without a header
    int time_bits() const;
};

struct PictureHeader {
    // The macroblocks of a kS picture are decoded like those of a kP picture, but intra ones don't
    // clear what earlier pictures have left in MacroblockGrid.
    enum Type { kI, kP, kB, kS } type = kI;
    int seconds = 0;    // Mpeg4Core::Clock says from when they count
    int ticks = 0;      // since the last second began
    bool coded = true;  // otherwise the picture repeats the one before
    int rounding = 0;
    bool top_field_first = true;
    bool alternate_scan = false;
    int quantiser = 1;
    int forward_code = 1, backward_code = 1;  // the range of vectors, 1 to 7
};

// Reads from the start code of an object to the end of the layer's header. The layer is changed
// only when the whole header is accepted.
Refusal read_layer(BitReader& bits, Layer& layer);

// Reads from the group's start code on, and returns the group's time of day in seconds.
int read_group_time(BitReader& bits);

Refusal read_picture_header(BitReader& bits, const Layer& layer, PictureHeader& picture);

}  // namespace zn::mpeg4
