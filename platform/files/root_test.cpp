#include "platform/files/root.h"

#include <gtest/gtest.h>
#include <poll.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/files/replace.h"

namespace platform {
namespace {

TEST(Root, WatchTellsWhenAFileBecomesReadableAgain) {
    const std::string file = root_folder() + "/given-back";
    ASSERT_TRUE(create_file(file, ""));
    pollfd watch{watch_root(), POLLIN, 0};
    FileBeside{file};  // makes a temporary file and deletes it, which is no news
    EXPECT_EQ(poll(&watch, 1, 0), 0);
    chmod(file.c_str(), 0600);
    EXPECT_EQ(poll(&watch, 1, 60'000), 1);
    close(watch.fd);
}

}  // namespace
}  // namespace platform
