// What the codec plug-in files have in common. Each defines its identity and how to make its codec;
// exports.cpp, a part of all of them, tells both to the programs.
#pragma once

#include <memory>

#include "media/base/codec.h"

namespace zn {

struct CodecIdentity {
    ZNGUID id;
    ZNGUID type_id;  // of the compressed format; an encoder and its decoder have the same
    const char16_t* name;
    const char16_t* description;
};

extern const CodecIdentity kIdentity;
std::unique_ptr<Codec> make_codec();

// The base of each plug-in's decoder or encoder, with the answers that most of them share.
template <class Base>
class CodecPlugin : public Base {
 public:
    ZNGUID GetId() const override { return kIdentity.id; }
    ZNGUID GetTypeId() const override { return kIdentity.type_id; }
    int16_t GetFrameType() const override { return frame_type_; }
    void SetParam(int16_t) override {}
    int ReservedA() override { return 0; }

 protected:
    int16_t frame_type_ = 0;
};

using DecoderPlugin = CodecPlugin<Decoder>;

class EncoderPlugin : public CodecPlugin<Encoder> {
 public:
    int ReservedB() override { return 0; }
};

}  // namespace zn
