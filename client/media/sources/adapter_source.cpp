/*
 * Serves recordings or live pictures through an adapter that is looked up by address and port.
 * Connect() finds the adapter and registers this source with it; after that, each request starts a
 * new run and is handed to on_request(). The adapter is held weakly, so a request may find it
 * gone, and then closes the source and returns 0.
 */
#include "client/media/sources/adapter_source.h"

#include "client/session/adapters/adapter.h"
#include "client/session/session.h"
#include "common/text/address_text.h"

namespace zn {

AdapterSource::AdapterSource(const char16_t* text) {
    uint32_t address, port;
    if (text && addrtoipv4port(text, address, port)) key_.Set(address, port);
}

uint32_t AdapterSource::State() { return connected_ ? kConnected : kNotConnected; }

std::shared_ptr<SvrAdapter> AdapterSource::adapter() {
    const std::lock_guard guard(mutex_);
    return adapter_.lock();
}

int AdapterSource::Connect(ZNGUID passport, int64_t) {
    SetPassport(&passport);
    // Leaves the earlier adapter first, so a failed attempt ends unconnected.
    Close();
    const auto found = SvrAdapterRegistry::GetInstance().FindSvr(key_);
    if (!found || !on_connect(*found)) return 0;
    found->AddMdSrc(this);
    const std::lock_guard guard(mutex_);
    adapter_ = found;
    connected_ = true;
    return 1;
}

void AdapterSource::Close() {
    // adapter() has released mutex_ again by now, so RemMdSrc() runs without it.
    if (const auto found = adapter()) found->RemMdSrc(this);
    const std::lock_guard guard(mutex_);
    begin_run();
    adapter_.reset();
    connected_ = false;
}

// After this, nothing of the previous request is delivered.
int AdapterSource::ask(const SourceRequest& request) {
    if (!adapter()) {
        Close();
        return 0;
    }
    const std::lock_guard guard(mutex_);
    asked_ = request.cameras;
    // asked_ holds the latest request's cameras only, while started_ gathers them until Stop()
    // takes them out.
    started_ |= request.cameras;
    const Run run = begin_run();
    EmptyStream();
    on_request(request, run);
    return 1;
}

int AdapterSource::Start(uint64_t cameras, int64_t from, int64_t to, strmdir direction, int32_t) {
    return ask({SourceRequest::kPlay, cameras, from, to, direction});
}

int AdapterSource::Step(uint64_t cameras, int64_t from, int64_t to, strmdir direction,
                        int from_key_frame, int32_t shown_camera) {
    return ask({SourceRequest::kStep, cameras, from, to, direction, from_key_frame != 0, false,
                shown_camera});
}

int AdapterSource::GoTo(uint64_t cameras, int64_t time, int64_t to, int from_key_frame, int exact) {
    return ask(
        {SourceRequest::kGoTo, cameras, time, to, kStrmForward, from_key_frame != 0, exact != 0});
}

int AdapterSource::Query(uint64_t cameras, int64_t, int64_t, strmdir, int32_t) {
    asked_ = cameras;
    // The times are not used: nothing is searched, and delivery pauses.
    return Pause(cameras);
}

int AdapterSource::Pause(uint64_t) {
    const std::lock_guard guard(mutex_);
    // An empty request under a new run pauses all cameras, whichever were named.
    on_request({}, begin_run());
    return 1;
}

int AdapterSource::Stop(uint64_t cameras) {
    Pause(cameras);
    asked_ = 0;
    // With cameras 0b011 started, stopping 0b001 leaves 0b010 and keeps the stream's contents;
    // stopping 0b010 as well empties it.
    if (!(started_ &= ~cameras)) EmptyStream();
    return 1;
}

}  // namespace zn
