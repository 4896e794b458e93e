// Decodes MPEG-4 Part 2 video, one block of the stream after the other: rectangular I-, P- and
// B-pictures, progressive or interlaced, with both kinds of quantisation.
//
// A block is one picture with the headers before it. It may hold any bytes: what makes no sense is
// refused or shows as a damaged picture.
#pragma once

#include "codecs/mpeg4core/between_pictures.h"
#include "codecs/mpeg4core/macroblock_grid.h"
#include "codecs/mpeg4core/samples/picture.h"
#include "codecs/mpeg4core/stream/stream_headers.h"

namespace zn::mpeg4 {

class Mpeg4Core {
 public:
    // For pictures up to this size. The stream itself says how large its pictures are.
    Mpeg4Core(int width, int height);

    // A refused block gives no picture. Headers before the fault stay valid: the time of a group,
    // and an accepted layer header. When that header changes the size, the pictures are black until
    // the next one is decoded.
    Refusal decode(const uint8_t* data, size_t length);

    const Layer& layer() const { return layer_; }
    // The last picture that was decoded; black before the first.
    const Picture& decoded() const { return pictures_[decoded_]; }
    // The picture whose turn it is to be shown. A picture that others depend on is not shown until
    // the next such picture is decoded, because B-pictures that are shown before it follow it in
    // the stream.
    const Picture& shown() const { return pictures_[shown_]; }

 private:
    Refusal read_headers(BitReader& bits, PictureHeader& picture);
    // False when there is no room for pictures of this size.
    bool adopt_size(int width, int height);
    void decode_reference(const BitReader& bits, const PictureHeader& header);
    void decode_between(const BitReader& bits, const PictureHeader& header);

    // When pictures are shown, in ticks. The header of a picture counts seconds from the last
    // reference picture that is shown before it, or from the group's time.
    struct Clock {
        int64_t base = 0, last_base = 0;  // seconds; B-pictures count from last_base
        int64_t past = 0, future = 0;     // the two newest pictures that others depend on
        // Ticks from one picture to the next, measured at the first B-picture after a key picture.
        int64_t frame = 0;
    };

    const int largest_width_, largest_height_;
    Layer layer_;
    Clock clock_;
    MacroblockGrid grid_;
    std::vector<Picture> pictures_;  // two that others depend on, then one for B-pictures
    int newest_ = 0;                 // of the first two
    int decoded_ = 0, shown_ = 0;
    int references_ = 0;  // how many of the first two hold a valid reference picture
};

}  // namespace zn::mpeg4
