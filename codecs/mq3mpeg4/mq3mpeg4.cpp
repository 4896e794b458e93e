// Decodes the MPEG-4 video of capture boards, which may hold B-pictures.
#include "codecs/mpeg4core/mpeg4_decoder.h"

#include "media/records/codec_types.h"

namespace zn {

const CodecIdentity kIdentity = {
    {0x55070473, 0x156E, 0x47C7, {0x95, 0x09, 0x4D, 0x3A, 0xE4, 0x43, 0x72, 0xC3}},
    kBoardFormat,
    u"mq3mpeg4 decoder",
    u"mq3mpeg4 codec decoder",
};

std::unique_ptr<Codec> make_codec() {
    return std::make_unique<Mpeg4Decoder>(Mpeg4Decoder::kAsShown);
}

}  // namespace zn
