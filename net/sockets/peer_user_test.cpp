#include "net/sockets/peer_user.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "net/sockets/socket.h"

namespace zn {
namespace {

TEST(PeerUser, IsKnownUntilThePeerCloses) {
    const int listener = sock_open(0, kSockTcp, 0), peer = sock_open(0, kSockTcp, 0);
    ASSERT_TRUE(sock_listen(listener, 0));
    ASSERT_TRUE(sock_connect(peer, u"127.0.0.1", sock_port(listener)));
    const int accepted = sock_accept(listener, 0);
    EXPECT_EQ(sock_peer_user(accepted), geteuid());
    // The user of a closed peer must be unknown. Otherwise anybody could send requests, close the
    // socket, and be taken for root.
    sock_close(peer);
    EXPECT_EQ(sock_peer_user(accepted), std::nullopt);
    sock_close(accepted);
    sock_close(listener);
}

}  // namespace
}  // namespace zn
