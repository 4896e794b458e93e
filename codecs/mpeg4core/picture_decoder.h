// Decodes the macroblocks of one picture: what all kinds of pictures have in common.
#pragma once

#include "codecs/mpeg4core/macroblock_grid.h"
#include "codecs/mpeg4core/samples/inverse_dct.h"
#include "codecs/mpeg4core/stream/stream_headers.h"

namespace zn::mpeg4 {

// One picture of the stream, its header read.
struct PictureJob {
    BitReader bits;
    const Layer& layer;
    const PictureHeader& header;
    Picture& target;
    const Picture& forward;  // the last reference picture that is shown before this one
    MacroblockGrid& grid;    // of the newest reference picture, which may be this one
};

class PictureDecoder {
 public:
    explicit PictureDecoder(const PictureJob& job)
        : header_(job.header),
          layer_(job.layer),
          target_(job.target),
          forward_(job.forward),
          grid_(job.grid),
          bits_(job.bits),
          quantiser_(job.header.quantiser) {}
    virtual ~PictureDecoder() = default;

    // Macroblocks that the data does not reach are copied from the job's `forward` picture.
    void decode();

 protected:
    // Decodes the next macroblock and steps past it. When stuffing comes instead, only skips that.
    virtual void decode_macroblock() = 0;
    // Copies the macroblock from the job's `forward` picture.
    virtual void repeat_macroblock();

    void step();
    Prediction prediction(const Picture& reference, Mode mode) const {
        return {target_, reference, column_, row_, mode};
    }
    void change_quantiser(int difference);
    // Returns `predicted` plus the difference that it reads from the stream. `range_code` tells how
    // far vectors reach.
    Vector read_vector(Vector predicted, int range_code);

    struct BlockPlace {
        uint8_t* samples;
        int stride;
    };
    // Blocks 0 to 3 are luma. With field rows the first two hold the even rows, the others the odd.
    BlockPlace place_of(int block, bool field_rows) const;
    // Adds what the prediction lacks. Bit 5 - i of the pattern: block i is coded.
    void add_residue(int pattern, bool field_rows);

    const PictureHeader& header_;
    const Layer& layer_;
    Picture& target_;
    const Picture& forward_;
    MacroblockGrid& grid_;
    BitReader bits_;
    int quantiser_;
    int column_ = 0, row_ = 0;

 private:
    bool ends_here() const;
    bool read_residue(Block& block);
};

}  // namespace zn::mpeg4
