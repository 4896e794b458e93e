// The MPEG-4 encoder and decoder of libavcodec. Tests let them read and write the same streams as
// our codecs, and benchmarks compare their speed.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "codecs/testing/scene.h"

struct AVCodecContext;
struct AVFrame;
struct AVPacket;

namespace zntest {

using Options = std::vector<std::pair<std::string, std::string>>;

class LibraryCodec {
 public:
    enum Kind { kEncoder, kDecoder };
    // With square pixels, one thread, and no user data in the stream.
    LibraryCodec(Kind kind, int width, int height, const Options& options);
    ~LibraryCodec();

    // Takes one picture, or null at the end of the stream. Returns the blocks that are ready.
    std::vector<std::vector<uint8_t>> encode(const Picture* picture, bool key = false);
    // Takes one block, or null at the end of the stream. Returns the picture that is ready, or
    // null; the picture belongs to the decoder, and the next call overwrites it.
    const AVFrame* decode(const std::vector<uint8_t>* block);

 private:
    void take(const Picture& picture);

    AVCodecContext* context_;
    AVFrame* frame_;
    AVPacket* packet_;
};

// The first `count` pictures of a scene as a stream.
std::vector<std::vector<uint8_t>> encode_scene(int width, int height, int count,
                                               const Options& options);

Picture to_picture(const AVFrame& frame);

}  // namespace zntest
