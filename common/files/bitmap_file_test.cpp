#include "common/files/bitmap_file.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <memory>

#include "platform/files/paths.h"

namespace zn {
namespace {

TEST(BitmapFile, HasPaddedRowsBehindItsHeaders) {
    const std::string pixels(24, 'p');
    EXPECT_TRUE(WriteBitmapFile(u"C:\\a.bmp", pixels.data(), 3, 2, 24, 1));
    std::ifstream stream(platform::native_path(u"C:\\a.bmp"));
    const std::string file{std::istreambuf_iterator<char>(stream), {}};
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
