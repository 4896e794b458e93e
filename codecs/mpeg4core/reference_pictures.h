// Pictures that others depend on: I-pictures, which stand alone, and P-pictures, which are
// predicted from the one before.
#pragma once

#include "codecs/mpeg4core/picture_decoder.h"

namespace zn::mpeg4 {

class ReferencePictureDecoder : public PictureDecoder {
 public:
    using PictureDecoder::PictureDecoder;

 private:
    void decode_macroblock() override;
    void repeat_macroblock() override;

    void decode_intra(int pattern, bool predict_ac, bool field_rows);
    void decode_inter(Macroblock& here, int pattern, bool field_rows);

    void read_field_vectors(Macroblock& here);
    Vector median_vector(int block) const;
};

}  // namespace zn::mpeg4
