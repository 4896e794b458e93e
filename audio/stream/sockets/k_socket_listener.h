// Waits for connections, and tells of them by an event.
#pragma once

#include "audio/stream/sockets/k_socket_base.h"
#include "platform/kernel/objects.h"

namespace zn {

class CKSocketListener : public CKSocketBase {
 public:
    ~CKSocketListener() override { Destroy(); }

    // 1, or 0 when the port can't be had; the system chooses one for 0. The event is set when a
    // connection waits, and now and then as long as nobody takes it.
    int Create(int port, platform::ObjectHandle event);
    int GetPort() const;

    // The waiting connection's socket, or -1.
    int Accept();

 private:
    int ThreadRun() override;

    platform::ObjectHandle event_ = 0;
};

}  // namespace zn
