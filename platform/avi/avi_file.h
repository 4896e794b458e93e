// AVI files that any player opens: one stream of compressed pictures and one of plain samples.
//
// The picture stream counts milliseconds, so pictures come at any rate; where there is none, the
// file has an empty frame. Only the index stays in memory.
#pragma once

#include <cstdint>
#include <span>

namespace platform {

// By the number that jobs and settings keep.
struct AviCompressor {
    const char* code;     // four characters
    const char* encoder;  // null: there is none, and it is not offered
};
constexpr AviCompressor kAviCompressors[] = {
    {"MSVC", "msvideo1"}, {"MP42", "msmpeg4v2"}, {"MP41", nullptr}, {"MP43", "msmpeg4"}};

struct AviFormat {
    int compressor;
    int quality;        // 0 to 100
    int width, height;  // multiples of 4
    int sample_rate, channels, bits;
};

// After a failure the file is good for nothing but Finish.
class AviFile {
 public:
    virtual ~AviFile() = default;

    // Planar 4:2:0 in the order Y, V, U. The first position is 0; the others rise, by less than a
    // minute each.
    virtual bool WriteAviFrame(const uint8_t* picture, int64_t position_ms) = 0;
    virtual bool WriteAviAudio(std::span<const uint8_t> samples) = 0;
    // At most this long when it is finished now.
    virtual int64_t size() const = 0;
    // Writes the index and closes. True when all is in the file.
    virtual bool Finish() = 0;
};

// Found by name in znavi. The caller's; null without such a compressor, and when the file cannot be
// made. One that is there is replaced.
extern "C" AviFile* CreateAviFile(const char16_t* path, const AviFormat& format);

}  // namespace platform
