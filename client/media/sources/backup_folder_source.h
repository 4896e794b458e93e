// The source of a native backup that a session has opened. A thread of its own reads ahead.
#pragma once

#include <optional>
#include <thread>

#include "client/media/sources/adapter_source.h"

namespace zn {

class BackupPlayer;

class MdSrcProxyZnb final : public AdapterSource {
 public:
    using AdapterSource::AdapterSource;
    ~MdSrcProxyZnb() override { Close(); }

    void Close() override;
    int Stop(uint64_t cameras) override;
    // Replaces the cameras that are heard, also in a play that is under way.
    int StartAudio(uint64_t cameras) override;
    int StopAudio(uint64_t cameras) override;

 private:
    bool on_connect(SvrAdapter& adapter) override;
    void on_request(const SourceRequest& request, Run run) override;
    void read(std::unique_ptr<BackupPlayer> player);

    std::thread reader_;
    std::atomic<uint64_t> sound_ = 0;
    std::mutex request_mutex_;  // guards the rest
    std::condition_variable request_changed_;
    std::optional<std::pair<SourceRequest, Run>> request_;
    bool quit_ = false;
};

}  // namespace zn
