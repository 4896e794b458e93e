/*
 * Writes headers bit by bit and checks what read_layer and read_picture_header make of them. For
 * layers, a test changes a few LayerFields, layer() turns them into bytes, and read() parses these
 * into a Layer that the test has prepared. The picture test writes its short header itself. Since
 * the bits carry no names, the writers here must keep exactly the order and widths in which the
 * readers take them.
 */
#include "codecs/mpeg4core/stream/stream_headers.h"

#include <gmock/gmock.h>

#include <vector>

#include "codecs/mpeg4core/stream/bit_writer.h"
#include "codecs/mpeg4core/stream/scan_orders.h"

namespace zn::mpeg4 {
namespace {

using testing::Each;

// The defaults give a header that read_layer accepts, so a test names only the field it is about.
struct LayerFields {
    int version = 1;
    int shape = 0;
    int time_resolution = 25;
    std::vector<int> intra_matrix = {};
    int quarter_samples = 0;
    int data_partitioned = 0;
    int scalability = 0;
};

std::vector<uint8_t> layer(const LayerFields& fields) {
    std::vector<uint8_t> bytes(200);
    BitWriter bits(bytes.data());
    // The last 9 bits are the random access flag and the object type, which read_layer skips.
    bits.put(32, 0x100).put(32, 0x120).put(9, 0);
    bits.put(1, fields.version != 1);
    if (fields.version != 1) bits.put(4, fields.version).put(3, 1);
    bits.put(4, 1).put(1, 0).put(2, fields.shape).put(1, 1);
    bits.put(16, fields.time_resolution).put(1, 1).put(1, 0);
    bits.put(1, 1).put(13, 352).put(1, 1).put(13, 240).put(1, 1);
    // Not interlaced, then the flag for overlapped motion compensation, which is ignored. Sprites
    // take one bit in version 1 and two later. The last zero keeps the quantiser at 5 bits.
    bits.put(2, 1).put(fields.version == 1 ? 1 : 2, 0).put(1, 0);
    bits.put(1, !fields.intra_matrix.empty());
    if (!fields.intra_matrix.empty()) {
        // This flag announces the intra matrix; the zero after the values says that no inter
        // matrix follows.
        bits.put(1, 1);
        for (const int value : fields.intra_matrix) bits.put(8, value);
        bits.put(1, 0);
    }
    if (fields.version != 1) bits.put(1, fields.quarter_samples);
    // These two flags are inverted: ones mean no complexity data and no packets.
    bits.put(2, 3).put(1, fields.data_partitioned);
    if (fields.version != 1) bits.put(2, 0);
    bits.put(1, fields.scalability).put(32, kPictureStart);
    return bytes;
}

Refusal read(const LayerFields& fields, Layer& read) {
    const std::vector<uint8_t> written = layer(fields);
    BitReader bits(written.data(), written.size());
    return read_layer(bits, read);
}

TEST(LayerHeader, ShortMatrixRepeatsItsLastValue) {
    Layer found;
    // The zero ends the list, so read_matrix takes no more bits and repeats 16 in the remaining 62
    // places.
    ASSERT_EQ(read({.intra_matrix = {8, 16, 0}}, found), Refusal::kNone);
    EXPECT_EQ(found.intra_matrix[0], 8);
    EXPECT_THAT(std::vector(found.intra_matrix.begin() + 1, found.intra_matrix.end()), Each(16));
    EXPECT_EQ(found.width, 352);
}

TEST(LayerHeader, SquarePixelsMeanThatTheEncoderDidNotKnow) {
    Layer found;
    found.pixel = {12, 11};
    ASSERT_EQ(read({}, found), Refusal::kNone);
    EXPECT_EQ(found.pixel, platform::SIZE{});
}

TEST(LayerHeader, TimesTakeAsManyBitsAsTheirResolutionNeeds) {
    // The largest tick is the resolution less one: 29999 needs 15 bits and 24 needs 5. Resolutions
    // 0 and 1 would need none, but one bit is the least.
    for (const auto& [resolution, bits] : {std::pair{30000, 15}, {1, 1}, {2, 1}, {25, 5}, {0, 1}}) {
        Layer found;
        ASSERT_EQ(read({.time_resolution = resolution}, found), Refusal::kNone);
        EXPECT_EQ(found.time_bits(), bits) << resolution;
    }
    EXPECT_EQ(Layer().time_bits(), 4);
}

TEST(LayerHeader, RefusesWhatItCannotDecodeAndKeepsTheOldLayer) {
    const std::pair<LayerFields, Refusal> cases[] = {
        {{.version = 5}, Refusal::kNone},
        {{.shape = 1}, Refusal::kTool},
        {{.data_partitioned = 1}, Refusal::kTool},
        {{.version = 5, .quarter_samples = 1}, Refusal::kTool},
        {{.scalability = 1}, Refusal::kScalability},
        {{.version = 5, .scalability = 1}, Refusal::kScalability},
    };
    for (const auto& [fields, refusal] : cases) {
        Layer found;
        // A mark: read_layer works on a copy, so 7 survives a refusal, and an accepted header
        // replaces it with 352.
        found.width = 7;
        EXPECT_EQ(read(fields, found), refusal);
        EXPECT_EQ(found.width, refusal == Refusal::kNone ? 352 : 7);
    }
}

TEST(PictureHeader, RefusesIntraCodesOfCoarsePictures) {
    const auto read = [](int choice, int quantiser) {
        uint8_t code[100];
        BitWriter bits(code);
        // An I-picture with no seconds. The time takes 4 bits because a default Layer has 15 ticks
        // a second.
        bits.put(32, 0x1B6).put(2, 0).put(1, 0).put(1, 1).put(4, 0).put(1, 1).put(1, 1);
        bits.put(3, choice).put(5, quantiser).end();
        BitReader reader(code, bits.size());
        PictureHeader picture;
        return read_picture_header(reader, Layer(), picture);
    };
    EXPECT_EQ(read(0, 31), Refusal::kNone);
    // Choice 1 sets the limit to 11 + 2 * 1 = 13, so 12 is the last quantiser accepted. Choice 0
    // gives 32, which no quantiser reaches, and choice 7 gives 0, which refuses them all.
    EXPECT_EQ(read(1, 12), Refusal::kNone);
    EXPECT_EQ(read(1, 13), Refusal::kTool);
    EXPECT_EQ(read(7, 1), Refusal::kTool);
}

}  // namespace
}  // namespace zn::mpeg4
