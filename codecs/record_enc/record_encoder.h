// Encodes recordings: MPEG-4 I- and P-pictures, within what our own decoder reads.
#pragma once

#include <optional>

#include "codecs/mpeg4core/encoding/mpeg4_encoder.h"
#include "codecs/plugin/codec_plugin.h"

namespace zn {

class RecordEncoder : public EncoderPlugin {
 public:
    RecordEncoder();

    int Create(uint16_t resolution) override;
    int Destroy() override;
    // The source is planar 4:2:0, and `out` must have room for as many bytes. A picture whose code
    // would not fit into them is encoded more coarsely.
    int Encode(const uint8_t* source, uint8_t* out, int key) override;

 private:
    int value(int number) const;
    int quantiser() const;

    std::optional<mpeg4::Mpeg4Encoder> encoder_;
};

}  // namespace zn
