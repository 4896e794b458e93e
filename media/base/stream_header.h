// Fills the header in front of media blocks, and adds and finds the feature items after their data.
//
// The functions work in place on the caller's buffer, which must hold header, data and features.
// They check the lengths of the items, but trust those in the header: the caller checks these when
// a block comes from a file, a peer or another process. Results are 1 and 0, and 0 for a null
// pointer.
#pragma once

#include "common/types.h"
#include "media/records/stream_header.h"

namespace zn {

// SetVidStrmHdr and SetAudStrmHdr leave the reserved bytes as they are.
void SetVidStrmHdr(STREAMHDR* header, const ZNGUID& codec, uint16_t resolution,
                   uint16_t pixel_format, int16_t frame_kind, strmst state, strmdir direction,
                   utime time, int32_t capacity, int32_t data_length, int32_t features_length);
// Takes the frame kind as recordings keep it: 2 key frame, 4 and 8 frames that depend on others.
void SetVidStrmHdr(STREAMHDR* header, const ZNGUID& codec, VIDDATFMT format,
                   uint8_t stored_frame_kind, strmst state, strmdir direction, utime time,
                   int32_t capacity, int32_t data_length, int32_t features_length);
// Both forms leave the frame kind as it is, and the first one also the direction.
void SetAudStrmHdr(STREAMHDR* header, const ZNGUID& codec, uint16_t sample_rate, uint8_t channels,
                   uint8_t bits, strmst state, utime time, int32_t capacity, int32_t data_length,
                   int32_t features_length);
void SetAudStrmHdr(STREAMHDR* header, const ZNGUID& codec, AUDDATFMT format, strmst state,
                   strmdir direction, utime time, int32_t capacity, int32_t data_length,
                   int32_t features_length);

// Returns null and leaves `length` alone when there is no data. `length` may be null.
uint8_t* GetStrmData(STREAMHDR* header, int32_t* length);

// Adds an item after the last one. The data must be complete, because the items follow it.
int AddStrmFtr(STREAMHDR* header, sfit type, const void* payload, int32_t length);

const STREAMFTR* GetStrmFtr(const STREAMHDR* header);  // null without features
int GetStrmFtrCnt(const STREAMHDR* header);
int GetStrmFtrItemByIndex(const STREAMHDR* header, int index, const uint8_t** payload,
                          int32_t* length, sfit* type);
// The index of the first item of a type; -1 when no item has it, but 0 when the block has no
// features.
int FindStrmFtrItem(const STREAMHDR* header, sfit type);

// The functions below walk over the items by their offsets from the start of the header:
//     for (int more = FirstStrmFtrItem(h, &at); more && GetStrmFtrItem(h, at, &p, &n, &type);
//          more = NextStrmFtrItem(h, &at))
int FirstStrmFtrItem(const STREAMHDR* header, int32_t* offset);
int GetStrmFtrItem(const STREAMHDR* header, int32_t offset, const uint8_t** payload,
                   int32_t* length, sfit* type);
int NextStrmFtrItem(const STREAMHDR* header, int32_t* offset);

}  // namespace zn
