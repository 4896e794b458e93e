// Offers this PC's microphone to listeners that connect.
#pragma once

#include <mutex>
#include <vector>

#include "audio/speech/tw_audio_capture.h"
#include "audio/stream/audio_send_node.h"
#include "audio/stream/sockets/k_socket_listener.h"
#include "audio/stream/stream_manager.h"

namespace zn {

// Create, CaptureStart, CaptureStop and Destroy must all be called by the same thread. Any thread
// may call the rest, but not while Create or Destroy runs.
class CAudioStreamCaptureManager : public CStreamManagerBase {
 public:
    ~CAudioStreamCaptureManager() override { Destroy(); }

    // Listens on the port; the system chooses one for 0.
    int Create(int max_clients, int port);
    int GetPort() const { return listener_ ? listener_->GetPort() : 0; }

    // 0 when there is no microphone. Destroy has then been called, so Create is needed again.
    int CaptureStart();
    void CaptureStop();

    // Disconnects the listener at that address; of several, the first.
    void DestroyNode(const std::string& peer);
    // How loud the newest frame is: the `peak` of cbEncodeBuffer.
    int GetAPValue() const { return std::atomic_ref(peak_); }
    void Destroy() override;

 private:
    using Node = std::unique_ptr<AudioSendNode>;

    static uint32_t cbThread(void* manager);
    void ThreadProc();
    void StopThread();
    int OnAccept();
    void CaptureBuffer();
    bool take(SpeechFrame& frame);
    template <class Which>
    Node remove_node(Which which);

    platform::ObjectHandle quit_event_ = 0, accept_event_ = 0, capture_event_ = 0;
    std::unique_ptr<CKSocketListener> listener_;
    mutable int peak_ = 0;
    Handle thread_ = 0;

    std::mutex mutex_;  // guards the rest; never held while a thread is joined
    std::unique_ptr<CTwAudioCapture> capture_;
    std::vector<Node> nodes_;
};

}  // namespace zn
