#include "platform/testing/web_server.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

namespace zntest {

WebServer::WebServer(Answer answer)
    : answer_(std::move(answer)), listener_(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_in own{};
    own.sin_family = AF_INET;
    own.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof own;
    bind(listener_, reinterpret_cast<sockaddr*>(&own), size);
    listen(listener_, 10);
    getsockname(listener_, reinterpret_cast<sockaddr*>(&own), &size);
    address_ = "http://127.0.0.1:" + std::to_string(ntohs(own.sin_port));
    thread_ = std::thread([this] {
        for (int peer; (peer = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
            serve(peer);
        }
    });
}

WebServer::~WebServer() {
    shutdown(listener_, SHUT_RDWR);
    thread_.join();
    close(listener_);
}

std::string WebServer::good(const std::string& content) {
    return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(content.size()) + "\r\n\r\n" +
           content;
}

void WebServer::serve(int peer) const {
    std::string request;
    char bytes[1024];
    for (ssize_t got;
         request.find("\r\n\r\n") == request.npos && (got = read(peer, bytes, sizeof bytes)) > 0;) {
        request.append(bytes, got);
    }
    const size_t path = request.find(' ') + 1;
    const std::string text = answer_(request.substr(path, request.find(' ', path) - path));
    for (size_t sent = 0; sent < text.size();) {
        const ssize_t done = send(peer, &text[sent], text.size() - sent, MSG_NOSIGNAL);
        if (done <= 0) break;
        sent += done;
    }
    close(peer);
}

}  // namespace zntest
