// The imaging codec behind live pictures: JPEG of planar 4:2:0 pictures, whose planes follow each
// other without gaps in the order Y, V, U. Sizes are even.
#pragma once

#include "platform/types.h"

namespace platform {

// `quality` is 1 to 100. Returns the number of bytes; 0 on failure, or when there are more than
// `room`.
int compress_picture(const uint8_t* picture, SIZE size, int quality, uint8_t* out, int room);

// False when the data is damaged or holds another kind or size of picture. Damaged data may leave
// a part of the picture in `picture`, which has room for one of this size.
bool decompress_picture(const uint8_t* data, int length, uint8_t* picture, SIZE size);

}  // namespace platform
