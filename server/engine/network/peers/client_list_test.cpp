/*
 * Connects a socket pair on the loopback address and never reads at the console's end, to find out
 * how much the list queues for such a client before the connection is ended.
 */
#include "server/engine/network/peers/client_list.h"

#include <gtest/gtest.h>

#include "net/sockets/socket.h"
#include "server/engine/network/peers/client.h"
#include "services/packets/codes.h"

namespace zn {
namespace {

TEST(ClientList, AConsoleThatDoesNotReadHoldsUpNobodyAndIsDropped) {
    const int listener = sock_open(0, kSockTcp, 0), console = sock_open(0, kSockTcp, 0);
    ASSERT_TRUE(sock_listen(listener, 0));
    ASSERT_TRUE(sock_connect(console, u"127.0.0.1", sock_port(listener)));
    const auto client = std::make_shared<ZnClient>(sock_accept(listener, 0), false);
    client->control_login = true;
    client->ask_flags = kAskCameras;
    ClientList clients;
    clients.Add(client);

    EXPECT_EQ(clients.SendStatus(32, 0, 1), 0);
    // A console that is 1,000 notices behind counts as slow and stays. With 100,000 more it must
    // be ended, or its queue would take ever more memory.
    for (int i = 0; i < 1000; ++i) clients.SendStatus(0, 0, 1);
    EXPECT_FALSE(client->has_ended());
    for (int i = 0; i < 100'000; ++i) clients.SendStatus(0, 0, 1);
    EXPECT_TRUE(client->has_ended());
    sock_close(console);
    sock_close(listener);
}

}  // namespace
}  // namespace zn
