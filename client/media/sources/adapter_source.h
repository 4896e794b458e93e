// What the sources of backup folders and of stand-alone recorders share: they find the adapter of
// their session by its address, and remember what was last asked of them.
#pragma once

#include <memory>

#include "client/media/sources/queued_source.h"
#include "common/types.h"
#include "media/base/models.h"

namespace zn {

class SvrAdapter;

struct SourceRequest {
    enum Mode { kIdle, kPlay, kStep, kGoTo };
    Mode mode = kIdle;
    uint64_t cameras = 0;
    utime from = 0, to = 0;
    strmdir direction = kStrmForward;
    // For a step forwards and a go-to: true also asks for the pictures from the key frame up to the
    // wanted one, which can't be decoded without them. A step back always gets them.
    bool from_key_frame = false;
    bool exact = false;         // go-to: only a picture at that very time
    int32_t shown_camera = -1;  // step: the camera whose picture at `from` is on the screen
};

// A class that derives from it calls Close in its destructor.
class AdapterSource : public QueuedSource {
 public:
    // `address` is the one with which the session has connected.
    explicit AdapterSource(const char16_t* address);

    uint32_t State() override;
    int Connect(ZNGUID passport, int64_t timeout_ms) override;
    void Close() override;

    int Query(uint64_t cameras, int64_t from, int64_t to, strmdir direction, int32_t) override;
    int Start(uint64_t cameras, int64_t from, int64_t to, strmdir direction, int32_t) override;
    int Step(uint64_t cameras, int64_t from, int64_t to, strmdir direction, int from_key_frame,
             int32_t shown_camera) override;
    int GoTo(uint64_t cameras, int64_t time, int64_t to, int from_key_frame, int exact) override;
    int Pause(uint64_t) override;
    int Stop(uint64_t cameras) override;
    uint64_t GetPauseCbit() override { return asked_; }

 protected:
    // False refuses the adapter.
    virtual bool on_connect(SvrAdapter& adapter) = 0;
    // Called with a request, which replaces the previous one. Two threads may call this, but never
    // at once.
    virtual void on_request(const SourceRequest& request, Run run) = 0;

    // Null when the source is not connected, or its session has closed.
    std::shared_ptr<SvrAdapter> adapter();

 private:
    int ask(const SourceRequest& request);

    ipkey key_;
    std::atomic<uint64_t> asked_ = 0;  // the cameras of the last request
    std::mutex mutex_;                 // guards the adapter, and keeps requests in order
    std::weak_ptr<SvrAdapter> adapter_;
    std::atomic<bool> connected_ = false;
};

}  // namespace zn
