// AVI files that any player opens: one stream of compressed pictures and one of uncompressed sound.
//
// The picture stream has a frame for each millisecond, an empty one where there is no picture, so
// that pictures may come at any rate. Only the index is kept in memory.
#pragma once

#include <cstdint>
#include <span>

namespace platform {

// Jobs and settings store a compressor as its index in this table.
struct AviCompressor {
    const char* code;     // four characters
    const char* encoder;  // null: we have none, so it is not offered
};
constexpr AviCompressor kAviCompressors[] = {
    {"MSVC", "msvideo1"}, {"MP42", "msmpeg4v2"}, {"MP41", nullptr}, {"MP43", "msmpeg4"}};

struct AviFormat {
    int compressor;
    int quality;        // 0 to 100
    int width, height;  // multiples of 4
    int sample_rate, channels, bits;
};

// After a failure, only Finish() makes sense.
class AviFile {
 public:
    virtual ~AviFile() = default;

    // Planar 4:2:0 in the order Y, V, U. The first position is 0; the others rise, by less than a
    // minute each.
    virtual bool WriteAviFrame(const uint8_t* picture, int64_t position_ms) = 0;
    virtual bool WriteAviAudio(std::span<const uint8_t> samples) = 0;
    // The most bytes that the file would have if it was finished now.
    virtual int64_t size() const = 0;
    // Writes the index and closes. True when all is in the file.
    virtual bool Finish() = 0;
};

// Programs look up this function by name in the library znavi. The caller owns the result, which is
// null when there is no such compressor or the file cannot be made. An existing file is replaced.
extern "C" AviFile* CreateAviFile(const char16_t* path, const AviFormat& format);

}  // namespace platform
