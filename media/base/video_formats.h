// From the format words of a stream header to sizes: of pictures, and of encoder qualities. And the
// picture that stands for a camera without a signal.
//
// A picture has the size that the recorder's settings name, whatever its camera's. How it is to be
// shown is told by its resolution code, too, which goes with it everywhere.
#pragma once

#include "common/types.h"
#include "media/records/formats.h"

namespace zn {

// Widths and heights by (step - 1) + 4 for square pixels + 8 for the 576-line family; the second
// pair for codes with the bit of the variant widths.
extern const int32_t avf_tab_w[16], avf_tab_h[16];
extern const int32_t avf_tab_w_var[16], avf_tab_h_var[16];

// 0 x 0 for a code that names no size.
SIZE frame_size(uint16_t resolution);
// The first code that names the size; 0 when none does.
uint16_t resolution_code(SIZE size);

// The bits of a resolution code that tell the scene's shape.
constexpr uint16_t kShapeBits = 0xECC0;
// The code for a scene that is so wide for its height, within a hundredth; 0 x 0 counts as 16:9.
uint16_t with_shape(uint16_t resolution, SIZE scene);
// The picture's size with square pixels: one side is as it is, the other longer.
SIZE square_size(uint16_t resolution);
// The shape of its pixels, in two numbers up to 255.
SIZE pixel_shape(uint16_t resolution);

// Bytes of one picture; 0 when the resolution code or the pixel format has no size.
int vdf_calc_size(uint16_t resolution, uint16_t pixel_format);
int vdf_calc_size(const VIDDATFMT& format);

// The encoder quality in percent of each of five quality steps, -1 where a family of recorders has
// none: recording and transfer.
extern const int32_t vqt_tab_zn_rec[5], vqt_tab_zn_trs[5];
extern const int32_t vqt_tab_816_rec[5], vqt_tab_816_trs[5];
extern const int32_t vqt_tab_304_rec[5], vqt_tab_304_trs[5];
extern const int32_t vqt_tab_616_rec[5], vqt_tab_616_trs[5];
extern const int32_t vqt_tab_716_rec[5], vqt_tab_716_trs[5];

// Packs rows of `row_length` bytes that lie `source_step` apart.
void FillFrame(uint8_t* target, const uint8_t* source, uint32_t row_length, uint32_t rows,
               uint32_t source_step);
// Dark blue, in packed 4:2:2. A word holds two pixels; the step counts words too.
void FillNoSigFrame(uint32_t* target, uint32_t row_step, uint32_t row_words, uint32_t rows);

}  // namespace zn
