// Live pictures for consoles on the network. A picture is encoded once, by the first connection
// that comes for it, and only when somebody watches; the others find it ready.
#pragma once

#include <array>
#include <deque>
#include <vector>

#include "media/records/stream_header.h"
#include "server/engine/context/context.h"

namespace zn {

class Encoder;

class RemoteLive {
 public:
    explicit RemoteLive(DvrSvrCtx& ctx) : ctx_(ctx) {}

    // InitSocketStream makes the stream of each camera, and Close frees the streams. Call them only
    // while no console is connected. When memory is short, other PCs get no live pictures.
    void InitSocketStream();
    void Close();

    // Adds the packets that a console lacks since its last picture of the camera. `sent` is that
    // picture's time, 0 for none, and gets the time of the newest one.
    void Fetch(int camera, utime& sent, std::vector<uint8_t>& packets);

 private:
    struct Recent {
        utime before, time;  // the times of the previous picture and of this one
        std::vector<uint8_t> packet;
    };
    // Guarded by the lock of the camera's stream.
    struct Camera {
        utime seen = 0;     // the time of the last raw picture that was looked at
        utime encoded = 0;  // the time of the last picture that was encoded
        utime due = 0;      // until then the camera's rate lets no picture through
        std::vector<uint8_t> picture;
        std::deque<Recent> recent;  // the last few that were encoded
    };
    // What came with the picture that waits in Camera.
    struct Taken {
        STREAMHDR header;
        int32_t video_loss = 0;
        std::vector<uint8_t> opaque;
    };

    void AppendReady(int camera, utime& sent, std::vector<uint8_t>& packets);
    bool TakeRaw(int camera, Taken& taken);
    bool IsLiveDue(int camera, utime time);
    bool CopyScaled(int camera, const STREAMHDR& raw, Taken& taken);
    bool Prepare(int camera, Encoder& encoder, uint16_t resolution);
    void Encode(int camera, const Taken& taken);

    DvrSvrCtx& ctx_;
    std::array<Camera, kMostCameras> cameras_;
};

}  // namespace zn
