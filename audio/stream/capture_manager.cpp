#include "audio/stream/capture_manager.h"

#include <algorithm>
#include <utility>

#include "common/sync/threads.h"

namespace zn {

using platform::create_event;

int CAudioStreamCaptureManager::Create(int max_clients, int port) {
    Destroy();
    quit_event_ = create_event({}, true, false);
    accept_event_ = create_event({}, false, false);
    capture_event_ = create_event({}, false, false);
    nodes_.resize(std::max(max_clients, 0));
    peak_ = 0;
    listener_ = std::make_unique<CKSocketListener>();
    if (CStreamManagerBase::Create(0) && listener_->Create(port, accept_event_)) {
        thread_ = thr_create(cbThread, this);
    }
    if (!thread_) Destroy();
    return thread_ != 0;
}

int CAudioStreamCaptureManager::CaptureStart() {
    if (!thread_) return 0;
    CaptureStop();
    auto capture = std::make_unique<CTwAudioCapture>();
    if (!capture->SetDll(m_hAudioDll) ||
        !capture->Create(kSpeechChannels, kSpeechRate, kSpeechBits, kPcmFrameBytes, kSpeechBlocks,
                         sizeof(SpeechFrame), kMostWaitingFrames, cbEncodeBuffer, codec_.get(),
                         &peak_)) {
        Destroy();
        return 0;
    }
    const std::lock_guard guard(mutex_);
    capture_ = std::move(capture);
    return capture_->StartCapture(capture_event_);
}

void CAudioStreamCaptureManager::CaptureStop() {
    std::unique_ptr<CTwAudioCapture> stopped;
    const std::lock_guard guard(mutex_);
    capture_.swap(stopped);
}

uint32_t CAudioStreamCaptureManager::cbThread(void* manager) {
    static_cast<CAudioStreamCaptureManager*>(manager)->ThreadProc();
    return 0;
}

void CAudioStreamCaptureManager::ThreadProc() {
    const platform::ObjectHandle events[] = {quit_event_, capture_event_, accept_event_};
    for (;;) {
        switch (platform::wait_for_objects(events, false, platform::kForever).index) {
            case 0:
                return;
            case 1:
                CaptureBuffer();
                break;
            case 2:
                OnAccept();
        }
    }
}

void CAudioStreamCaptureManager::StopThread() {
    if (!thread_) return;
    platform::set_event(quit_event_);
    thr_wait_close(std::exchange(thread_, 0));
}

// Called when a client connects, and when one has disconnected, because its place is then free for
// a client that waits.
int CAudioStreamCaptureManager::OnAccept() {
    while (remove_node([](const AudioSendNode& node) { return node.IsGone(); })) {
    }
    const std::lock_guard guard(mutex_);
    const auto place = std::find(nodes_.begin(), nodes_.end(), nullptr);
    if (place == nodes_.end()) return 0;
    auto node = std::make_unique<AudioSendNode>(gone_, accept_event_);
    if (!node->Create(*listener_, sizeof(SpeechFrame))) return 0;
    *place = std::move(node);
    return 1;
}

void CAudioStreamCaptureManager::CaptureBuffer() {
    for (SpeechFrame frame; take(frame); ++come_) {
        const std::lock_guard guard(mutex_);
        for (const Node& node : nodes_) {
            if (node) node->Queue(frame);
        }
    }
}

bool CAudioStreamCaptureManager::take(SpeechFrame& frame) {
    uint32_t length = sizeof frame;
    const std::lock_guard guard(mutex_);
    return capture_ && capture_->GetCaptureBuffer(frame.data(), &length);
}

template <class Which>
CAudioStreamCaptureManager::Node CAudioStreamCaptureManager::remove_node(Which which) {
    const std::lock_guard guard(mutex_);
    const auto found = std::ranges::find_if(nodes_, [&](const Node& n) { return n && which(*n); });
    return found == nodes_.end() ? nullptr : std::move(*found);
}

void CAudioStreamCaptureManager::DestroyNode(const std::string& peer) {
    remove_node([&](const AudioSendNode& node) { return node.GetPeerName() == peer; });
}

void CAudioStreamCaptureManager::Destroy() {
    CaptureStop();
    StopThread();
    listener_.reset();
    std::vector<Node> nodes;
    {
        const std::lock_guard guard(mutex_);
        nodes.swap(nodes_);
    }
    nodes.clear();
    for (auto* event : {&quit_event_, &accept_event_, &capture_event_}) {
        if (*event) platform::close_object(std::exchange(*event, 0));
    }
    CStreamManagerBase::Destroy();
}

}  // namespace zn
