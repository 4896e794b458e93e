// Encodes MPEG-4 Part 2 video: key pictures, and pictures that say only what has changed since the
// one before.
//
// A surveillance camera sees the same wall all day. So the encoder first looks whether a macroblock
// has changed from what the decoder shows. Most have not, and cost a single bit.
#pragma once

#include <vector>

#include "codecs/mpeg4core/encoding/intra_writer.h"
#include "codecs/mpeg4core/encoding/levels.h"
#include "codecs/mpeg4core/encoding/source_picture.h"
#include "codecs/mpeg4core/samples/prediction.h"
#include "codecs/mpeg4core/stream/stream_headers.h"

namespace zn::mpeg4 {

class Mpeg4Encoder {
 public:
    // `pixel` is the shape of a pixel, in numbers from 1 to 255.
    Mpeg4Encoder(int width, int height, platform::SIZE pixel = {1, 1});

    // The planes Y, U and V have no gaps; the quantiser goes from 1 to 31. Answers how many bytes
    // it has written. 0 when there could be more than `room`: then the picture counts as never
    // given.
    size_t encode(const std::array<const uint8_t*, 3>& planes, int quantiser, bool key,
                  uint8_t* out, size_t room);

    // Whether the last picture is a key picture, as the first always is.
    bool made_key() const { return header_.type == PictureHeader::kI; }

 private:
    // A macroblock as the decoder will show it after this picture. It is kept apart until the
    // picture is complete, because other macroblocks are predicted from the old samples.
    struct Change {
        int column, row;
        uint8_t samples[16 * 16 * 3 / 2];
        Samples<uint8_t> view() { return {{samples, samples + 256, samples + 320}, 16, 8}; }
    };
    // What must be added to a macroblock's prediction. Differences too small to be seen are left
    // out.
    struct Residue {
        Levels levels[6];
        Block decoded[6];
        void find(const Samples<const uint8_t>& macroblock,
                  const Samples<const uint8_t>& prediction, int quantiser);
        int pattern() const;  // bit 5 - i: block i has levels
        void add_to(const Samples<uint8_t>& prediction) const;
    };

    void put_headers(BitWriter& bits, bool key);
    void put_macroblock(BitWriter& bits, int column, int row);
    void put_moved(BitWriter& bits, int column, int row, Residue& residue);
    Samples<uint8_t> change(int column, int row) {
        return changes_.emplace_back(column, row).view();
    }
    void show_changes();

    Vector& vector_at(int column, int row) {
        return vectors_[(row + 1) * (columns_ + 2) + column + 1];
    }
    Vector predict_vector(int column, int row);

    const int columns_, rows_;
    Layer layer_;
    PictureHeader header_;
    int64_t number_ = 0;  // of the picture
    SourcePicture source_;
    Picture shown_;  // what the decoder shows
    std::vector<Change> changes_;
    IntraWriter intra_;
    std::vector<Vector> vectors_;  // of the macroblocks, with a border of zeros
};

}  // namespace zn::mpeg4
