#include "media/base/codec.h"

#include <gtest/gtest.h>

using namespace zn;

namespace {

template <class Base>
struct Idle : Base {
    ZNGUID GetId() const override { return {}; }
    ZNGUID GetTypeId() const override { return {}; }
    int ReservedA() override { return 0; }
    void SetParam(int16_t) override {}
    int16_t GetFrameType() const override { return 0; }
};

struct TestDecoder : Idle<Decoder> {
    TestDecoder() { SetDefVal(kPixelFormat, 0x1008); }
    int Decode(const uint8_t*, int32_t, uint16_t*, uint8_t**) override { return 0; }
    uint8_t* GetOutput(int32_t*) override { return nullptr; }
};

struct TestEncoder : Idle<Encoder> {
    TestEncoder() { SetDefVal(kQuality, 90); }
    int ReservedB() override { return 0; }
    int Encode(const uint8_t*, uint8_t*, int) override { return 0; }
    using Encoder::height;
    using Encoder::width;
};

int value_of(const Codec& codec, int number) {
    int value = -1;
    codec.GetVal(number, value);
    return value;
}

TEST(Codec, ADecoderKeepsItsValuesWhenItIsCreatedAgain) {
    TestDecoder decoder;
    decoder.ResetAllVal();
    EXPECT_EQ(value_of(decoder, 0), 0x1008);
    EXPECT_EQ(decoder.SetVal(0, 0x1000), 1);
    EXPECT_EQ(decoder.Create(), 1);
    EXPECT_EQ(value_of(decoder, 0), 0x1000);

    EXPECT_EQ(decoder.SetVal(1, 5), 0);  // not declared
    EXPECT_EQ(decoder.SetVal(4, 5), 0);
    int untouched = 7;
    EXPECT_EQ(decoder.GetDefVal(1, untouched), 0);
    EXPECT_EQ(untouched, 7);

    EXPECT_EQ(decoder.IsClassOf(u"Decoder"), 1);
    EXPECT_EQ(decoder.IsClassOf(u"Encoder"), 0);
}

TEST(Codec, AnEncoderStartsFromItsDefaultsWithASize) {
    TestEncoder encoder;
    EXPECT_EQ(encoder.SetVal(2, 50), 1);
    EXPECT_EQ(encoder.Create(0), 0);
    EXPECT_EQ(value_of(encoder, 2), 50);

    EXPECT_EQ(encoder.Create(0x0004), 1);
    EXPECT_EQ(value_of(encoder, 2), 90);
    EXPECT_EQ(encoder.GetVidRslFmt(), 0x0004);
    EXPECT_EQ(encoder.width(), 720);
    EXPECT_EQ(encoder.height(), 480);

    encoder.Destroy();
    EXPECT_EQ(encoder.GetVidRslFmt(), 0);
    EXPECT_EQ(encoder.width(), 0);
}

}  // namespace
