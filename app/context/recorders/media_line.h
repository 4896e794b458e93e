// One kind of media process of one recorder, from the making of its source to its end.
#pragma once

#include <memory>

#include "media/core/model/md_proc.h"

namespace zn {

class AppCtx;

class MediaLine {
 public:
    enum class News {
        kNone,
        kConnected,  // the answer to connect(), also when the process was connected already
        kFailed,     // the process could not connect
        kDead,       // the process has lost its connection
    };

    ~MediaLine() { disconnect(); }

    // Makes the process unless there is one. False when no source can be made for it. When a source
    // does not connect, poll() tells.
    bool connect(const AppCtx& context, uint32_t kind);
    void disconnect();
    News poll();

    MdProc* process() const { return connected_ ? process_.get() : nullptr; }
    bool exists() const { return process_ != nullptr; }
    bool is_awaited() const { return awaited_; }

 private:
    std::unique_ptr<MdProc> process_;
    bool connected_ = false;
    bool awaited_ = false;
    int64_t give_up_at_ = 0;
};

}  // namespace zn
