// A mail server for tests, on a port of its own.
#pragma once

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <future>
#include <map>
#include <string>

namespace zntest {

using Replies = std::map<std::string, std::string>;

// Takes one mail. `replies` replaces answers to commands: a key is a whole command, its first four
// letters, or "" for the greeting.
class MailServer {
 public:
    // Replies that act instead of being sent: kHangUp closes the connection, kSilence leaves the
    // client waiting for an answer.
    static constexpr char kHangUp[] = "hang up", kSilence[] = "";

    explicit MailServer(Replies replies = {}, uint32_t host = INADDR_LOOPBACK, uint16_t at = 0)
        : replies_(std::move(replies)) {
        sockaddr_in address = {AF_INET, htons(at), {htonl(host)}, {}};
        socklen_t size = sizeof address;
        EXPECT_EQ(bind(listener_, reinterpret_cast<sockaddr*>(&address), size), 0);
        // With `at` 0 the system picks a free port, which is read back here.
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        // Listening starts here, so a client can connect as soon as the constructor returns, even
        // before serve() reaches accept().
        listen(listener_, 1);
        port = ntohs(address.sin_port);
        // insert() keeps keys that are already there, so the caller's replies win over these.
        replies_.insert({{"", "220-hello\r\n220 ready\r\n"},
                         {"AUTH", "334 \r\n"},
                         {"dXNl", "334 \r\n"},
                         {"cHc=", "235 in\r\n"},
                         {"DATA", "354 go\r\n"},
                         {"QUIT", "221 bye\r\n"}});
        heard_ = std::async(std::launch::async, &MailServer::serve, this);
    }
    ~MailServer() {
        // Wakes an accept() that still waits because no client came; otherwise the wait below
        // would not end.
        shutdown(listener_, SHUT_RDWR);
        if (heard_.valid()) heard_.wait();
        close(listener_);
    }

    // Waits until the conversation is over. A future gives its result once, so call this at most
    // once.
    std::string heard() { return heard_.get(); }

    uint16_t port;
    std::promise<void> fell_silent;

 private:
    std::string serve() {
        const int peer = accept(listener_, nullptr, nullptr);
        std::string all;
        for (std::string command;; all += command) {
            auto special = replies_.find(command.substr(0, command.find('\r')));
            if (special == replies_.end()) special = replies_.find(command.substr(0, 4));
            const std::string reply = special == replies_.end() ? "250 ok\r\n" : special->second;
            if (reply == kHangUp) break;
            // A promise can be set only once, so a conversation may hold one silence.
            if (reply == kSilence) fell_silent.set_value();
            for (const char c : reply) send(peer, &c, 1, MSG_NOSIGNAL);
            // After a 354 the mail itself is read as one command, up to the line with a lone dot.
            const char* const end = reply.starts_with("354") ? "\r\n.\r\n" : "\r\n";
            command.clear();
            for (char c; !command.ends_with(end) && read(peer, &c, 1) == 1;) command += c;
            if (command.empty()) break;
        }
        close(peer);
        return all;
    }

    Replies replies_;
    const int listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    std::future<std::string> heard_;
};

}  // namespace zntest
