#include "server/engine/network/caller.h"

#include <dlfcn.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include "net/sockets/address.h"
#include "server/engine/context/context.h"
#include "server/engine/network/connections.h"
#include "server/engine/network/handler.h"

// Takes the place of the system's function: one host's name server never answers, and another host
// is unknown.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* wanted,
                           addrinfo** found) {
    const std::string_view host(name ? name : "");
    while (host == "silent.test") pause();
    if (host == "nobody.test") return EAI_NONAME;
    return reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"))(name, service,
                                                                                     wanted, found);
}

namespace zn {
namespace {

TEST(Caller, ASilentHostDelaysNeitherOthersNorTheEnd) {
    DvrSvrCtx context;
    ZnSvrHandler handler(context);
    Connections connections(handler);
    connections.Open();
    const int monitor = sock_open(0, kSockTcp, 0);
    ASSERT_TRUE(sock_listen(monitor, 0));
    std::promise<std::u16string> unreached;
    {
        Caller caller(connections, [&](const std::u16string& host) { unreached.set_value(host); });
        const Caller::Notice notice{
            [](uint32_t) { return false; },
            [](uint32_t address) { return PacketBytes{static_cast<uint8_t>(address >> 24)}; }};
        for (const char16_t* const host : {u"silent.test", u"nobody.test", u" 127.0.0.1:5 "})
            caller.Send(host, sock_port(monitor), notice);
        const int called = sock_accept(monitor, 0);
        uint8_t heard = 0;
        while (sock_recv(called, &heard, 1) == 0) {
        }
        EXPECT_EQ(heard, 127);
        EXPECT_EQ(unreached.get_future().get(), u"nobody.test");
        sock_close(called);
    }
    connections.Close();
    sock_close(monitor);
}

}  // namespace
}  // namespace zn
