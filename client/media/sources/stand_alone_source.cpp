#include "client/media/sources/stand_alone_source.h"

#include "client/session/standalone/mq_connection.h"

namespace zn {
namespace {

constexpr size_t kMostQueued = 32'000'000;  // bytes

}  // namespace

bool MdSrcProxyMq::on_connect(SvrAdapter& adapter) { return dynamic_cast<MqSvrConn*>(&adapter); }

std::shared_ptr<MqSvrConn> MdSrcProxyMq::recorder() {
    return std::static_pointer_cast<MqSvrConn>(adapter());
}

int MdSrcProxyMq::Start(uint64_t cameras, int64_t from, int64_t to, strmdir direction, int32_t) {
    const auto connection = recorder();
    const shstype kind = session_kind(GetAttr());
    // Drops the previous search first: otherwise its late pictures would mix with the new ones.
    if (connection && kind == kShsQuery) connection->ForgetSearch();
    if (!AdapterSource::Start(cameras, from, to, direction, 0) || !connection) return 0;
    if (kind == kShsLive) return connection->StartLive(cameras);
    return kind == kShsQuery && connection->StartSearch(cameras, from, to, direction);
}

int MdSrcProxyMq::Stop(uint64_t cameras) {
    if (!started_) return 1;
    const auto connection = recorder();
    const shstype kind = session_kind(GetAttr());
    if (connection && kind == kShsLive) connection->StopLive(cameras);
    if (connection && kind == kShsQuery) connection->StopSearch();
    AdapterSource::Stop(cameras);
    if (!connection) Close();
    return connection != nullptr;
}

// A search pauses when the queue is full. Once the queued pictures have been taken, it goes on.
int MdSrcProxyMq::WaitStream(int& count) {
    const int result = AdapterSource::WaitStream(count);
    if (const auto connection = recorder()) connection->ContinueSearch();
    return result;
}

int MdSrcProxyMq::PushStream(int32_t channel, const STREAMHDR& header, const uint8_t* data) {
    if (queued_bytes() > kMostQueued) return 0;
    push_now(channel, header, data);
    return 1;
}

}  // namespace zn
