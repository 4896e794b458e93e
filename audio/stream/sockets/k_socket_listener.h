// Waits for connections, and tells of them by an event.
#pragma once

#include "audio/stream/sockets/k_socket_base.h"
#include "platform/kernel/objects.h"

namespace zn {

class CKSocketListener : public CKSocketBase {
 public:
    ~CKSocketListener() override { Destroy(); }

    // Listens on the port, or for port 0 on one that the system chooses. Returns 0 when the port
    // can't be had. The event is set when a connection waits, and again each second until somebody
    // accepts it.
    int Create(int port, platform::ObjectHandle event);
    int GetPort() const;

    // The waiting connection's socket, or -1.
    int Accept();

 private:
    int ThreadRun() override;

    platform::ObjectHandle event_ = 0;
};

}  // namespace zn
