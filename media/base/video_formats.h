// What the format words of a stream header mean: the size of a picture, and the shape of the scene
// that it shows. Also the encoder qualities, and the picture that stands for a camera without a
// signal.
//
// A recorder scales every picture to the size that its settings name, even if that distorts it. So
// the picture's resolution code also tells the shape in which to show it.
#pragma once

#include "common/types.h"
#include "media/records/formats.h"

namespace zn {

// Widths and heights of pictures. The index comes from the resolution code: its last hexadecimal
// digit minus 1, plus 4 if bit 0x20 is set (square pixels), plus 8 if bit 0x200 is set (576 lines).
// So 0x214 has the index 11, for 720 x 576. The `_var` tables are for codes with bit 0x1000
// (variant widths, such as 704 in place of 720).
extern const int32_t avf_tab_w[16], avf_tab_h[16];
extern const int32_t avf_tab_w_var[16], avf_tab_h_var[16];

// 0 x 0 for a code that names no size.
SIZE frame_size(uint16_t resolution);
// The first code that names this size; 0 when none does.
uint16_t resolution_code(SIZE size);

// The bits of a resolution code that tell the scene's shape.
constexpr uint16_t kShapeBits = 0xECC0;
// The code with the shape of `scene`, within about a hundredth. 0 x 0 counts as 16:9.
uint16_t with_shape(uint16_t resolution, SIZE scene);
// The size at which the picture has its true shape with square pixels: one side stays as it is, the
// other gets longer.
SIZE square_size(uint16_t resolution);
// The shape of the picture's pixels, width to height, in two numbers up to 255.
SIZE pixel_shape(uint16_t resolution);

// Bytes of one picture; 0 when the resolution code or the pixel format has no size.
int vdf_calc_size(uint16_t resolution, uint16_t pixel_format);
int vdf_calc_size(const VIDDATFMT& format);

// The encoder quality in percent for each of five steps: `_rec` for recording, `_trs` for transfer.
// -1 where a family of recorders lacks the step.
extern const int32_t vqt_tab_zn_rec[5], vqt_tab_zn_trs[5];
extern const int32_t vqt_tab_816_rec[5], vqt_tab_816_trs[5];
extern const int32_t vqt_tab_304_rec[5], vqt_tab_304_trs[5];
extern const int32_t vqt_tab_616_rec[5], vqt_tab_616_trs[5];
extern const int32_t vqt_tab_716_rec[5], vqt_tab_716_trs[5];

// Packs rows of `row_length` bytes that lie `source_step` apart.
void FillFrame(uint8_t* target, const uint8_t* source, uint32_t row_length, uint32_t rows,
               uint32_t source_step);
// Fills a packed 4:2:2 picture with dark blue. A word holds two pixels; `row_step` counts words,
// too.
void FillNoSigFrame(uint32_t* target, uint32_t row_step, uint32_t row_words, uint32_t rows);

}  // namespace zn
