#include "common/diagnostics/trace.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <thread>

#include "common/files/file_io.h"

namespace zn {
namespace {

std::string bytes_of(const char16_t* path) {
    FileIO file;
    if (!file.Open(path, kFileRead | kFileShareRead | kFileShareWrite)) return "(none)";
    std::string bytes(file.GetFileSize32(), 0);
    bytes.resize(file.Read(bytes.data(), bytes.size()));
    return bytes;
}

TEST(Trace, GoesOnInTheNextFileAfterAMebibyte) {
    std::thread([] {
        const std::u16string long_text(5000, u'x');
        for (int i = 0; i < 129; ++i) ftrace(u"%s", long_text);
        ftrace(u"%d\r\n", 7);
        const int thread = gettid();
        const std::string first =
            bytes_of(platform::format(u"C:\\znthr%04d_0000.txt", thread).c_str());
        EXPECT_EQ(first.size(), 128u * 4095 * 2);
        const std::string second =
            bytes_of(platform::format(u"C:\\znthr%04d_0001.txt", thread).c_str());
        EXPECT_EQ(second.substr(4095 * 2), std::string("7\0\r\0\n\0", 6));
    }).join();
}

}  // namespace
}  // namespace zn
