#include "codecs/mpeg4core/mpeg4_core.h"

#include <algorithm>

#include "codecs/mpeg4core/reference_pictures.h"

namespace zn::mpeg4 {

namespace {

constexpr int whole_macroblocks(int size) { return (size + 15) / 16 * 16; }

// Only two: the third is added with the first B-picture, because most streams have none.
std::vector<Picture> black_pictures(int width, int height) {
    std::vector<Picture> pictures;
    for (int i = 0; i < 2; ++i) pictures.emplace_back(width, height);
    return pictures;
}

// Scales both times down until `whole` fits into 16 bits. Returns the middle when the times make no
// sense.
TimePlace time_place(int64_t here, int64_t whole) {
    if (here <= 0 || here >= whole) return {1, 2};
    for (; whole > 0xFFFF; whole /= 2) here /= 2;
    return {static_cast<int>(here), static_cast<int>(whole)};
}

}  // namespace

Mpeg4Core::Mpeg4Core(int width, int height)
    : largest_width_(whole_macroblocks(width)),
      largest_height_(whole_macroblocks(height)),
      grid_(largest_width_ / 16, largest_height_ / 16),
      pictures_(black_pictures(largest_width_, largest_height_)) {}

Refusal Mpeg4Core::decode(const uint8_t* data, size_t length) {
    BitReader bits(data, length);
    PictureHeader header;
    if (const Refusal refusal = read_headers(bits, header); refusal != Refusal::kNone) {
        // Forgets the reference pictures, because the next pictures may depend on the refused one.
        // A block without any picture leaves them valid.
        if (refusal != Refusal::kNoPicture) references_ = 0;
        return refusal;
    }
    const bool alone = header.type == PictureHeader::kI && header.coded;
    if (references_ < (header.type == PictureHeader::kB ? 2 : alone ? 0 : 1))
        return Refusal::kNoReference;
    if (header.type == PictureHeader::kB)
        decode_between(bits, header);
    else
        decode_reference(bits, header);
    return Refusal::kNone;
}

// An accepted header is valid for the next blocks, even when no picture follows it in its own
// block.
Refusal Mpeg4Core::read_headers(BitReader& bits, PictureHeader& picture) {
    for (uint32_t code; (code = bits.show(32)) != kPictureStart; bits.align()) {
        if (bits.at_end()) return Refusal::kNoPicture;
        if (code == kObjectStart) {
            Layer layer = layer_;
            if (const Refusal refusal = read_layer(bits, layer); refusal != Refusal::kNone)
                return refusal;
            if (!adopt_size(layer.width, layer.height)) return Refusal::kSize;
            layer_ = layer;
        } else if (code == kGroupStart) {
            clock_.base = read_group_time(bits);
        } else {
            bits.skip(8);  // user data, and headers that say nothing to us
        }
    }
    return read_picture_header(bits, layer_, picture);
}

bool Mpeg4Core::adopt_size(int width, int height) {
    width = whole_macroblocks(width);
    height = whole_macroblocks(height);
    if (width == 16 * grid_.columns && height == 16 * grid_.rows) return true;
    if (!width || width > largest_width_ || !height || height > largest_height_) return false;
    MacroblockGrid grid(width / 16, height / 16);
    pictures_ = black_pictures(width, height);
    grid_ = std::move(grid);
    newest_ = decoded_ = shown_ = 0;
    references_ = 0;
    return true;
}

void Mpeg4Core::decode_reference(const BitReader& bits, const PictureHeader& header) {
    clock_.last_base = clock_.base;
    clock_.base += header.seconds;
    clock_.past = clock_.future;
    clock_.future = clock_.base * layer_.time_resolution + header.ticks;
    if (header.type == PictureHeader::kI) clock_.frame = 0;

    Picture& target = pictures_[1 - newest_];
    const Picture& before = pictures_[newest_];
    ReferencePictureDecoder({bits, layer_, header, target, before, grid_}).decode();
    target.extend_margins();
    shown_ = newest_;
    decoded_ = newest_ = 1 - newest_;
    references_ = std::min(references_ + 1, 2);
}

void Mpeg4Core::decode_between(const BitReader& bits, const PictureHeader& header) {
    const int64_t now = (clock_.last_base + header.seconds) * layer_.time_resolution + header.ticks;
    const TimePlace ticks = time_place(now - clock_.past, clock_.future - clock_.past);
    if (!clock_.frame) clock_.frame = std::max<int64_t>(now - clock_.past, 1);
    const auto frames = [this](int64_t time) { return (time + clock_.frame / 2) / clock_.frame; };
    TimePlace fields =
        time_place(frames(now) - frames(clock_.past), frames(clock_.future) - frames(clock_.past));
    fields.here *= 2;
    fields.whole *= 2;

    if (pictures_.size() == 2) pictures_.emplace_back(16 * grid_.columns, 16 * grid_.rows);
    const PictureJob job{bits, layer_, header, pictures_[2], pictures_[1 - newest_], grid_};
    BetweenPictureDecoder(job, pictures_[newest_], ticks, fields).decode();
    shown_ = decoded_ = 2;
}

}  // namespace zn::mpeg4
