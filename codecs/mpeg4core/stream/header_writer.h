// Writes what stream_headers.h reads.
#pragma once

#include "codecs/mpeg4core/stream/bit_writer.h"
#include "codecs/mpeg4core/stream/stream_headers.h"

namespace zn::mpeg4 {

// Of the layer only its size, its pixels' shape and its time count: progressive, one matrix for
// all, no packets.
void put_layer(BitWriter& bits, const Layer& layer);

void put_group_time(BitWriter& bits, int64_t seconds);

// An I- or a P-picture.
void put_picture_header(BitWriter& bits, const Layer& layer, const PictureHeader& picture);

}  // namespace zn::mpeg4
