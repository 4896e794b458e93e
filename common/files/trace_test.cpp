#include "common/files/trace.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <memory>
#include <thread>

#include "common/files/bitmap_file.h"
#include "common/files/file_io.h"
#include "common/files/fs.h"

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

TEST(BitmapFile, HasPaddedRowsBehindItsHeaders) {
    const std::string pixels(24, 'p');
    EXPECT_TRUE(WriteBitmapFile(u"C:\\a.bmp", pixels.data(), 3, 2, 24, 1));
    const std::string file = bytes_of(u"C:\\a.bmp");
    ASSERT_EQ(file.size(), 78u);
    EXPECT_EQ(file.substr(0, 14), std::string("BM\x4E\0\0\0\0\0\0\0\x36\0\0\0", 14));
    EXPECT_EQ(file.substr(54), pixels);

    EXPECT_FALSE(WriteBitmapFile(u"Q:\\a.bmp", pixels.data(), 3, 2, 24, 1));
    EXPECT_FALSE(WriteBitmapFile(u"C:\\a.bmp", pixels.data(), 3, 2, 23, 1));
    for (const auto& [bits, colours] : {std::pair{1, 2u}, {8, 256u}, {16, 65536u}, {32, 0u}}) {
        const std::unique_ptr<BITMAPINFO, void (*)(void*)> info(
            CreateBitmapInfoStruct(10, 10, bits, 1), free);
        ASSERT_TRUE(info);
        EXPECT_EQ(info->bmiHeader.biClrUsed, colours);
    }
}

}  // namespace
}  // namespace zn
