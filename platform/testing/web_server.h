// A web server for tests, on a free port of this PC.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <thread>

namespace zntest {

class WebServer {
 public:
    // Says what is sent for a path, header and all; then the connection is closed. Called on the
    // server's thread.
    using Answer = std::function<std::string(const std::string& path)>;

    explicit WebServer(Answer answer);
    ~WebServer();
    WebServer(const WebServer&) = delete;
    WebServer& operator=(const WebServer&) = delete;

    const std::string& address() const { return address_; }  // "http://127.0.0.1:PORT"

    static std::string good(const std::string& content);

 private:
    void serve(int peer) const;

    const Answer answer_;
    int listener_;
    std::string address_;
    std::thread thread_;
};

}  // namespace zntest
