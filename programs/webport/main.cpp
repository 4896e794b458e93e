// znwebport takes the connections of browsers, and gives each to a program as its standard input
// and output:
//
//     znwebport PORT PROGRAM ARGUMENT...
//
// Anybody may connect. So the number of these programs is limited, and they run at a low priority,
// because the recorder needs the processor.
#include <errno.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <map>
#include <string>

namespace {

constexpr size_t kMostAtATime = 64;
constexpr int kMostOfOneAddress = 16;
constexpr int kLowPriority = 10;
constexpr unsigned kLongestStallMs = 60'000;  // of a browser that does not read its answer

// Listens for IPv6 and IPv4, or for IPv4 alone on a PC without IPv6. One record serves for both,
// because sockaddr_in begins like sockaddr_in6.
int listen_at(int port) {
    sockaddr_in6 any{};
    any.sin6_port = htons(port);
    for (const int family : {AF_INET6, AF_INET}) {
        any.sin6_family = family;
        const int listener = socket(family, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
        const int on = 1, off = 0;
        setsockopt(listener, IPPROTO_IPV6, IPV6_V6ONLY, &off, sizeof off);
        setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        setsockopt(listener, IPPROTO_TCP, TCP_USER_TIMEOUT, &kLongestStallMs, sizeof(int));
        if (bind(listener, reinterpret_cast<sockaddr*>(&any), sizeof any) == 0 &&
            listen(listener, SOMAXCONN) == 0)
            return listener;
    }
    return -1;
}

// Whose connection it is: an IPv4 address, or the network's half of an IPv6 address, because each
// network has 2^64 of these.
std::string owner_of(const sockaddr_in6& peer) {
    const size_t length = IN6_IS_ADDR_V4MAPPED(&peer.sin6_addr) ? 20 : 12;
    return {reinterpret_cast<const char*>(&peer.sin6_flowinfo), length};
}

[[noreturn]] void become(char** command, int connection, const sigset_t& signals) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    sigprocmask(SIG_SETMASK, &signals, nullptr);
    dup2(connection, STDIN_FILENO);
    dup2(connection, STDOUT_FILENO);
    execv(command[0], command);
    _exit(1);
}

}  // namespace

int main(int count, char** arguments) {
    const int listener = count > 2 ? listen_at(atoi(arguments[1])) : -1;
    if (listener < 0) {
        perror("znwebport PORT PROGRAM ARGUMENT...");
        return 1;
    }
    if (nice(kLowPriority) < 0) perror("nice");

    // Lets SIGCHLD come only during the wait for a connection, so that the end of a program always
    // ends this wait.
    sigset_t ends, while_waiting;
    sigemptyset(&ends);
    sigaddset(&ends, SIGCHLD);
    sigprocmask(SIG_BLOCK, &ends, &while_waiting);
    signal(SIGCHLD, [](int) {});

    std::map<pid_t, std::string> served;
    for (;;) {
        for (pid_t ended; (ended = waitpid(-1, nullptr, WNOHANG)) > 0;) served.erase(ended);
        pollfd call{served.size() < kMostAtATime ? listener : -1, POLLIN, 0};
        if (ppoll(&call, 1, nullptr, &while_waiting) <= 0) continue;
        sockaddr_in6 peer{};
        socklen_t length = sizeof peer;
        const int connection =
            accept4(listener, reinterpret_cast<sockaddr*>(&peer), &length, SOCK_CLOEXEC);
        if (connection < 0) continue;
        const std::string owner = owner_of(peer);
        const auto is_his = [&](const auto& one) { return one.second == owner; };
        const bool may = std::ranges::count_if(served, is_his) < kMostOfOneAddress;
        const pid_t program = may ? fork() : -1;
        if (program == 0) become(arguments + 2, connection, while_waiting);
        if (program > 0) served[program] = owner;
        close(connection);
    }
}
