// Decodes what record.enc has encoded.
#include "codecs/mpeg4core/mpeg4_decoder.h"

#include "media/records/codec_types.h"

namespace zn {

// The id is this plug-in's own, while record.enc has the same type, so programs can match the two
// by format.
const CodecIdentity kIdentity = {
    {0x5D1C7E62, 0x3B0F, 0x4F0A, {0x9A, 0x61, 0xC4, 0x1E, 0x72, 0xD8, 0x0B, 0x35}},
    kRecordedFormat,
    u"record decoder",
    u"record codec decoder",
};

std::unique_ptr<Codec> make_codec() {
    return std::make_unique<Mpeg4Decoder>(Mpeg4Decoder::kAsSent);
}

}  // namespace zn
