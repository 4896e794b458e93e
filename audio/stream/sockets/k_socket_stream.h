// A connection that carries units of one size, one after the other and nothing between them.
#pragma once

#include <string>

#include "audio/stream/sockets/k_socket_base.h"

namespace zn {

class CKSocketListener;

class CKSocketStream : public CKSocketBase {
 public:
    // Takes the connection that waits at the listener. Returns 0 when there is none.
    int Create(CKSocketListener& listener, int unit_bytes);
    // Connects to the host, which may take 20 seconds. Returns 0 when that fails.
    int Create(const std::string& host, int port, int unit_bytes);

    // The peer's address without the port.
    const std::string& GetPeerName() const { return peer_; }

 protected:
    // For ThreadRun. They sleep until a whole unit has gone or come; 0 when the connection is over,
    // or the stream is being destroyed.
    int SendData(const void* unit);
    int ReceiveData(void* unit);
    // For a sender who has nothing to send: sleeps until wake(). False when the peer has gone.
    bool wait_for_work();

 private:
    int begin(int sock, int unit_bytes);

    int unit_bytes_ = 0;
    std::string peer_;
};

}  // namespace zn
