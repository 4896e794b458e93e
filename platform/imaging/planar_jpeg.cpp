#include "platform/imaging/planar_jpeg.h"

#include <turbojpeg.h>

#include <algorithm>
#include <cstring>
#include <memory>

namespace platform {

namespace {

struct Closer {
    void operator()(void* handle) const { tjDestroy(handle); }
};
using Handle = std::unique_ptr<void, Closer>;

// Where the planes Y, U and V begin.
template <class Byte>
struct Planes {
    Byte* start[3];
    Planes(Byte* picture, SIZE size)
        : start{picture, picture + size.cx * size.cy * 5 / 4, picture + size.cx * size.cy} {}
};

// Pictures of odd sizes are refused, because their planes would need more room than the size says.
bool even(SIZE size) { return size.cx % 2 == 0 && size.cy % 2 == 0; }

}  // namespace

int compress_picture(const uint8_t* picture, SIZE size, int quality, uint8_t* out, int room) {
    const Handle jpeg(tjInitCompress());
    if (!jpeg || !even(size)) return 0;
    Planes planes(picture, size);
    unsigned char* data = nullptr;
    unsigned long length = 0;
    const int failed = tjCompressFromYUVPlanes(jpeg.get(), planes.start, size.cx, nullptr, size.cy,
                                               TJSAMP_420, &data, &length, quality, 0);
    const bool fits = !failed && length <= static_cast<unsigned long>(room);
    if (fits) std::memcpy(out, data, length);
    tjFree(data);
    return fits ? static_cast<int>(length) : 0;
}

bool decompress_picture(const uint8_t* data, int length, uint8_t* picture, SIZE size) {
    const Handle jpeg(tjInitDecompress());
    int width, height, layout, colours;
    if (!jpeg || length <= 0 || !even(size) ||
        tjDecompressHeader3(jpeg.get(), data, length, &width, &height, &layout, &colours) != 0 ||
        width != size.cx || height != size.cy || layout != TJSAMP_420 || colours != TJCS_YCbCr)
        return false;
    Planes planes(picture, size);
    // The number of scans is limited, because few bytes can ask for thousands, each with work for
    // the whole picture.
    return tjDecompressToYUVPlanes(jpeg.get(), data, length, planes.start, width, nullptr, height,
                                   TJFLAG_LIMITSCANS) == 0;
}

}  // namespace platform
