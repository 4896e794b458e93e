#include "codecs/mpeg4core/encoding/mpeg4_encoder.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "codecs/mpeg4core/encoding/motion_search.h"
#include "codecs/mpeg4core/stream/header_writer.h"

namespace zn::mpeg4 {

namespace {

constexpr int kTicks = 25;     // per second; nobody reads the times, they only have to rise
constexpr int kRangeCode = 1;  // vectors reach 16 samples
constexpr int kRange = 32 << (kRangeCode - 1);
constexpr size_t kLongestMacroblock = 1500;  // bytes: all coefficients in full

// The difference to a flat macroblock of the same mean. A macroblock without prediction has to
// encode about that much.
int deviation(const Samples<const uint8_t>& macroblock) {
    static constexpr uint8_t kBlack[16] = {};
    const uint8_t* const luma = macroblock.planes[0];
    const int sum = difference(luma, macroblock.luma_stride, kBlack, 0);
    uint8_t flat[16];
    std::memset(flat, (sum + 128) / 256, sizeof flat);
    return difference(luma, macroblock.luma_stride, flat, 0);
}

}  // namespace

Mpeg4Encoder::Mpeg4Encoder(int width, int height, platform::SIZE pixel)
    : columns_((width + 15) / 16),
      rows_((height + 15) / 16),
      source_(width, height),
      shown_(16 * columns_, 16 * rows_),
      intra_(columns_, rows_),
      vectors_((columns_ + 2) * (rows_ + 1)) {
    layer_.time_resolution = kTicks;
    layer_.width = width;
    layer_.height = height;
    layer_.pixel = pixel;
    header_.forward_code = kRangeCode;
    changes_.reserve(columns_ * rows_);
}

size_t Mpeg4Encoder::encode(const std::array<const uint8_t*, 3>& planes, int quantiser, bool key,
                            uint8_t* out, size_t room) {
    source_.take(planes);
    header_.quantiser = quantiser;
    changes_.clear();
    BitWriter bits(out);
    put_headers(bits, key || number_ == 0);
    intra_.begin(quantiser, made_key());
    for (int row = 0; row < rows_; ++row) {
        for (int column = 0; column < columns_; ++column) {
            if (bits.size() + kLongestMacroblock > room) return 0;
            put_macroblock(bits, column, row);
            source_.samples().prefetch(column, row + 1);
            shown_.samples().prefetch(column, row + 1);
        }
    }
    bits.end();
    show_changes();
    ++number_;
    return bits.size();
}

void Mpeg4Encoder::put_headers(BitWriter& bits, bool key) {
    const int64_t second = number_ / kTicks;
    if (key) {
        put_layer(bits, layer_);
        put_group_time(bits, second);
    }
    header_.type = key ? PictureHeader::kI : PictureHeader::kP;
    header_.seconds = key ? 0 : static_cast<int>(second - (number_ - 1) / kTicks);
    header_.ticks = static_cast<int>(number_ % kTicks);
    // Rounds up and down by turns: otherwise what moves for long would get lighter and lighter.
    header_.rounding = static_cast<int>(number_ % 2);
    put_picture_header(bits, layer_, header_);
}

void Mpeg4Encoder::put_macroblock(BitWriter& bits, int column, int row) {
    const Samples<const uint8_t> macroblock = source_.samples().macroblock(column, row);
    Vector& vector = vector_at(column, row);
    if (!made_key()) {
        Residue residue;
        residue.find(macroblock, shown_.samples().macroblock(column, row), header_.quantiser);
        const bool same = !residue.pattern();
        bits.put(1, same);
        if (same) {
            vector = {};
            return;
        }
        const Vector predicted = predict_vector(column, row);
        MotionSearch search(macroblock, shown_.plane(0), column, row, kRange, predicted,
                            header_.quantiser);
        search.run({predicted,
                    {},
                    vector_at(column - 1, row),
                    vector_at(column, row - 1),
                    vector_at(column + 1, row - 1),
                    vector});
        // Accepts a motion whose difference is a little larger than the deviation, because a
        // macroblock without prediction takes some more bits.
        if (search.difference() <= deviation(macroblock) + 16 * header_.quantiser) {
            vector = search.vector();
            return put_moved(bits, column, row, residue);
        }
    }
    vector = {};
    intra_.put(bits, column, row, macroblock, change(column, row));
}

// `residue` comes in as the difference to the samples at the same place. It is found anew for a
// macroblock that has moved.
void Mpeg4Encoder::put_moved(BitWriter& bits, int column, int row, Residue& residue) {
    const Vector vector = vector_at(column, row), predicted = predict_vector(column, row);
    const Samples<uint8_t> prediction = change(column, row);
    predict_macroblock(prediction, shown_, column, row, vector,
                       header_.rounding ? Mode::kRoundDown : Mode::kRoundUp);
    if (vector.x || vector.y)
        residue.find(source_.samples().macroblock(column, row), prediction, header_.quantiser);
    const int pattern = residue.pattern();
    put_type(bits, {MacroblockType::kInter, pattern & 3});
    put_luma_pattern(bits, 15 - (pattern >> 2));
    put_vector_difference(bits, kRangeCode, vector.x - predicted.x);
    put_vector_difference(bits, kRangeCode, vector.y - predicted.y);
    for (const Levels& levels : residue.levels)
        if (levels.coded) put_levels(bits, kInterWriter, levels, 0);
    residue.add_to(prediction);
}

// Keeps a small difference in the mean of a block, because people see when a whole block is lighter
// or darker, as with a figure in the dark.
static void keep_mean(int16_t mean, int quantiser, Levels& levels, Block& decoded) {
    if (levels.coded & 1 || std::abs(mean) < 16 * quantiser) return;
    const int sign = mean < 0 ? -1 : 1;
    levels.values[0] = static_cast<int16_t>(sign);
    levels.coded |= 1;
    decoded.values[0] = static_cast<int16_t>(sign * (2 * quantiser + ((quantiser - 1) | 1)));
}

void Mpeg4Encoder::Residue::find(const Samples<const uint8_t>& macroblock,
                                 const Samples<const uint8_t>& prediction, int quantiser) {
    // Encoding alone makes an unchanged block differ from its prediction by up to this much. With a
    // quantiser of 1, each of the 16 sums of 2 x 2 differences is off by up to 9/4, so their
    // squares add up to 81. A quarter of the squares of the single differences adds about 20.
    const int squares = 101 * quantiser * quantiser;
    Coefficients coefficients[6];
    const int changed =
        transform_macroblock(macroblock, prediction, squares, 16 * quantiser, coefficients);
    for (int i = 0; i < 6; ++i) {
        levels[i].coded = 0;
        if (!(changed >> (5 - i) & 1)) continue;
        quantise(coefficients[i], 15 * quantiser / 4, quantiser, levels[i], decoded[i]);
        keep_mean(coefficients[i].values[0], quantiser, levels[i], decoded[i]);
    }
}

int Mpeg4Encoder::Residue::pattern() const {
    int pattern = 0;
    for (const Levels& each : levels) pattern = pattern << 1 | (each.coded != 0);
    return pattern;
}

void Mpeg4Encoder::Residue::add_to(const Samples<uint8_t>& prediction) const {
    for (int i = 0; i < 6; ++i) {
        const auto place = prediction.block(i);
        if (levels[i].coded) add_samples(decoded[i], place.samples, place.stride);
    }
}

// Predicts as the decoder does: by the median of the vectors left, above and above right. In the
// first row the left one decides alone.
Vector Mpeg4Encoder::predict_vector(int column, int row) {
    const Vector left = vector_at(column - 1, row);
    if (row == 0) return left;
    const Vector above = vector_at(column, row - 1), right = vector_at(column + 1, row - 1);
    const auto median = [](int16_t a, int16_t b, int16_t c) {
        return std::max(std::min(a, b), std::min(std::max(a, b), c));
    };
    return {median(left.x, above.x, right.x), median(left.y, above.y, right.y)};
}

void Mpeg4Encoder::show_changes() {
    for (Change& change : changes_) {
        const Samples<uint8_t> from = change.view();
        const Samples<uint8_t> to = shown_.samples().macroblock(change.column, change.row);
        for (int y = 0; y < 16; ++y)
            std::memcpy(to.planes[0] + y * to.luma_stride, from.planes[0] + 16 * y, 16);
        for (const int i : {1, 2})
            for (int y = 0; y < 8; ++y)
                std::memcpy(to.planes[i] + y * to.chroma_stride, from.planes[i] + 8 * y, 8);
    }
}

}  // namespace zn::mpeg4
