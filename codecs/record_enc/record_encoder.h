// Encodes recordings: MPEG-4 I- and P-pictures through libavcodec, within what our own decoder
// reads.
#pragma once

#include "codecs/plugin/codec_plugin.h"

struct AVCodecContext;
struct AVFrame;
struct AVPacket;

namespace zn {

class RecordEncoder : public EncoderPlugin {
 public:
    RecordEncoder();
    ~RecordEncoder() override { close(); }

    int Create(uint16_t resolution) override;
    int Destroy() override;
    // The source is planar 4:2:0 in the order Y, V, U. A picture whose code would not fit into the
    // caller's buffer is encoded more coarsely.
    int Encode(const uint8_t* source, uint8_t* out, int key) override;

 private:
    bool open();
    void close();
    bool take(const uint8_t* source);
    bool encode(int quantiser, bool key);
    int quantiser() const;

    AVCodecContext* context_ = nullptr;
    AVFrame* frame_ = nullptr;
    AVPacket* packet_ = nullptr;
    bool key_next_ = true;  // the decoder has not seen what the next picture would depend on
};

}  // namespace zn
