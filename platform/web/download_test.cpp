#include "platform/web/download.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

#include "platform/testing/test_aid.h"
#include "platform/testing/web_server.h"

namespace platform {
namespace {

std::string content_of(const std::string& file) {
    std::ifstream stream(file);
    return {std::istreambuf_iterator<char>(stream), {}};
}

TEST(Download, GivesAWholeFileOrNone) {
    constexpr int64_t kMost = 100'000;
    const zntest::TempFolder folder;
    const std::string file = folder.path() + "/file", content(kMost, 'x');
    const zntest::WebServer server([&](const std::string& path) -> std::string {
        const std::string elsewhere = "HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: ";
        if (path == "/moved") return elsewhere + "/good\r\n\r\n";
        if (path == "/to-a-file") return elsewhere + "file:///etc/passwd\r\n\r\n";
        if (path == "/missing") return "HTTP/1.1 404 Not Found\r\nContent-Length: 4\r\n\r\npage";
        if (path == "/cut") return zntest::WebServer::good(content).substr(0, kMost / 2);
        return zntest::WebServer::good(path == "/large" ? content + 'x' : content);
    });
    const auto get = [&](const std::string& path, bool is_stopped = false) {
        return download(server.address() + path, file, kMost, [=] { return is_stopped; });
    };
    for (const char* path : {"/to-a-file", "/missing", "/cut", "/large"}) {
        EXPECT_FALSE(get(path)) << path;
        EXPECT_FALSE(std::filesystem::exists(file)) << path;
    }
    EXPECT_FALSE(get("/good", true));
    EXPECT_FALSE(download("file:///etc/passwd", file, kMost, [] { return false; }));
    EXPECT_FALSE(std::filesystem::exists(file));

    EXPECT_TRUE(get("/moved"));
    EXPECT_EQ(content_of(file), content);
}

}  // namespace
}  // namespace platform
