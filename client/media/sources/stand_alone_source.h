// The source of a stand-alone recorder that a session has reached: live pictures, or a search in
// its recordings. The session's MqSvrConn receives the pictures, and hands them over with
// PushStream. There is no sound, and no single step.
#pragma once

#include "client/media/sources/adapter_source.h"

namespace zn {

class MqSvrConn;

class MdSrcProxyMq final : public AdapterSource {
 public:
    using AdapterSource::AdapterSource;
    ~MdSrcProxyMq() override { Close(); }

    int Start(uint64_t cameras, int64_t from, int64_t to, strmdir direction, int32_t) override;
    int Stop(uint64_t cameras) override;
    int StartAudio(uint64_t) override { return 0; }
    int StopAudio(uint64_t) override { return 1; }
    int WaitStream(int& count) override;

    // Returns 0, and drops the picture, when more than 32 MB of earlier ones are still queued for
    // the media process.
    int PushStream(int32_t channel, const STREAMHDR& header, const uint8_t* data);
    using AdapterSource::has_room;

 private:
    bool on_connect(SvrAdapter& adapter) override;
    void on_request(const SourceRequest&, Run) override {}
    std::shared_ptr<MqSvrConn> recorder();
};

}  // namespace zn
