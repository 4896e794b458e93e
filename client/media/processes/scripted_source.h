// For tests: a source that delivers just the blocks that it is given. Blocks that have gathered
// since the last batch are delivered together, as the next one.
#pragma once

#include <span>

#include "client/media/sources/queued_source.h"
#include "media/base/stream_header.h"

namespace zntest {

using namespace zn;

struct ScriptedSource : QueuedSource {
    static constexpr VIDDATFMT kFormat{0x1111, kCapturedYvu};

    uint32_t State() override { return kConnected; }
    int Connect(ZNGUID, int64_t) override { return 1; }
    void Close() override {}
    int Query(uint64_t, int64_t, int64_t, strmdir, int32_t) override { return 0; }
    int Start(uint64_t cameras, int64_t, int64_t, strmdir, int32_t) override {
        return (started_ |= cameras) != 0;
    }
    int StartAudio(uint64_t) override { return 1; }
    int Stop(uint64_t cameras) override { return (started_ &= ~cameras) == 0; }
    int StopAudio(uint64_t) override { return 1; }
    int Pause(uint64_t cameras) override { return Stop(cameras); }
    int Step(uint64_t, int64_t, int64_t, strmdir, int, int32_t) override { return 0; }
    int GoTo(uint64_t, int64_t, int64_t, int, int) override { return 0; }

    void Picture(int camera, utime time, std::span<const uint8_t> data, const ZNGUID& codec,
                 bool key = true) {
        const int length = static_cast<int>(data.size());
        STREAMHDR header{};
        SetVidStrmHdr(&header, codec, kFormat.resolution, kFormat.pixel_format, key ? 1 : 2,
                      kStrmBlock, kStrmForward, time, length, length, 0);
        push_now(camera, header, data.data());
    }
    void Sound(int camera, utime time) {
        STREAMHDR header{};
        SetAudStrmHdr(&header, {1, 2, 3, {4}}, 16000, 1, 16, kStrmBlock, time, 4, 4, 0);
        push_now(camera, header, kEndMarkerData);
    }
};

}  // namespace zntest
