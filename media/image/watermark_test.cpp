#include "media/image/watermark.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "common/files/file_io.h"
#include "common/files/fs.h"
#include "platform/text/format.h"

using namespace zn;

namespace {

using Bytes = std::vector<uint8_t>;

std::string hex(const uint8_t* mark) {
    std::string text;
    for (int i = 0; i < 16; ++i) text += platform::format("%02X", mark[i]);
    return text;
}

TEST(Watermark, TellsAChangedFrame) {
    uint8_t mark[16] = {};
    EXPECT_EQ(GetImgWmark(mark, 0, mark, 0), 1);
    EXPECT_EQ(hex(mark), "D41D8CD98F00B204E9800998ECF8427E");

    Bytes frame(3000, 5);
    frame.resize(3000 + GetWmarkLen());
    EXPECT_EQ(WmarkImg(frame.data(), 3000, &frame[3000]), 1);
    EXPECT_EQ(IsDamagedWmarkImg(frame.data(), 3016), 0);
    for (const size_t at : {size_t{0}, size_t{2999}, frame.size() - 1}) {
        frame[at] ^= 1;
        EXPECT_EQ(IsDamagedWmarkImg(frame.data(), 3016), 1) << at;
        frame[at] ^= 1;
    }
    const Bytes shorter(15);
    EXPECT_EQ(IsDamagedWmarkImg(shorter.data(), 15), 1);
    EXPECT_EQ(GetWmarkedImg(shorter.data(), 15, mark), 0);
}

TEST(Watermark, TellsAChangedFile) {
    const char16_t* const path = u"C:\\snapshot.bmp";
    std::string content = "BM" + std::string(150'000, 'x');  // several reads
    ASSERT_TRUE(fs_replace_file(path, content.data(), content.size()));
    EXPECT_EQ(IsDamagedWmarkImg(path), 1);
    EXPECT_EQ(WmarkAvi(path), 0);
    EXPECT_EQ(WmarkImg(path), 1);
    EXPECT_EQ(IsDamagedWmarkImg(path), 0);

    uint8_t of_file[16], of_data[16], stored[16];
    EXPECT_EQ(GetImgWmark(path, of_file, 1), 1);
    WmarkImg(reinterpret_cast<const uint8_t*>(content.data()), content.size(), of_data);
    EXPECT_EQ(GetWmarkedImg(path, stored), 1);
    EXPECT_EQ(hex(of_file), hex(of_data));
    EXPECT_EQ(hex(stored), hex(of_data));

    FileIO file;
    ASSERT_TRUE(file.Open(path, kFileWrite));
    file.WriteAt(70'000, "y", 1);
    file.Close();
    EXPECT_EQ(IsDamagedWmarkImg(path), 1);
    EXPECT_EQ(WmarkImg(u"C:\\missing.bmp"), 0);
    EXPECT_EQ(IsDamagedWmarkImg(u"C:\\missing.bmp"), 1);
}

TEST(Watermark, FilesAreKnownByTheirFirstBytes) {
    const char16_t* const path = u"C:\\unknown";
    const struct {
        std::string start;
        int bitmap, jpeg, avi;
    } cases[] = {{"BM", 1, 0, 0}, {"\xFF\xD8\xFF", 0, 1, 0}, {"RIFFxxxx", 0, 0, 1}, {"B", 0, 0, 0}};
    for (const auto& c : cases) {
        ASSERT_TRUE(fs_replace_file(path, c.start.data(), c.start.size()));
        EXPECT_EQ(IsBitmapFile(path), c.bitmap);
        EXPECT_EQ(IsJpegFile(path), c.jpeg);
        EXPECT_EQ(IsAviFile(path), c.avi);
    }
}

}  // namespace
