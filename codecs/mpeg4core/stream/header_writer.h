// Writes the headers that stream_headers.h reads.
#pragma once

#include "codecs/mpeg4core/stream/bit_writer.h"
#include "codecs/mpeg4core/stream/stream_headers.h"

namespace zn::mpeg4 {

// Uses only the size, the shape of pixels and the time resolution of the layer. The rest is fixed:
// progressive, without matrices and packets.
void put_layer(BitWriter& bits, const Layer& layer);

void put_group_time(BitWriter& bits, int64_t seconds);

// An I- or a P-picture.
void put_picture_header(BitWriter& bits, const Layer& layer, const PictureHeader& picture);

}  // namespace zn::mpeg4
