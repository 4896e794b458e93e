#include "tests/web/web_aid.h"

#include <sys/socket.h>

#include <fstream>
#include <iterator>

#include "tests/serving/peer.h"

namespace zntest {
namespace {

// Whether the answer is complete. Some servers leave the connection open after it.
bool is_whole(const std::string& answer) {
    constexpr std::string_view kLength = "Content-Length:", kEnd = "\r\n\r\n";
    const size_t length = answer.find(kLength), end = answer.find(kEnd);
    return length < end && end != answer.npos &&
           answer.size() >= end + kEnd.size() + atoi(&answer[length + kLength.size()]);
}

}  // namespace

std::string ask_web(uint16_t port, const std::string& method_and_path, const std::string& body) {
    Peer browser(port, kLocal);
    const std::string request =
        method_and_path + " HTTP/1.1\r\nHost: localhost\r\nConnection: close\r\nContent-Length: " +
        std::to_string(body.size()) + "\r\n\r\n" + body;
    if (!browser.Send(Bytes(request.begin(), request.end()))) return "";
    std::string answer;
    char part[1000];
    for (ssize_t got;
         !is_whole(answer) && (got = recv(browser.socket(), part, sizeof part, 0)) > 0;)
        answer.append(part, got);
    return answer;
}

std::string content_of(const std::string& file) {
    std::ifstream in(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

}  // namespace zntest
