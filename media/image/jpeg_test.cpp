#include "media/image/jpeg.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <string>

#include <jpeglib.h>

#include "media/image/adjust.h"
#include "media/image/convert.h"
#include "media/image/testing/scene.h"

using namespace zn;
using zntest::Scene;

namespace {

using Bytes = std::vector<uint8_t>;

struct Picture {
    int width = -1, height = -1;
    Bytes pixels;
};

using Decoder = int (*)(const uint8_t*, int, uint8_t*&, int&, int&);

// Copies the whole new picture, so that the sanitizers see a wrong size.
Picture decode(Decoder decoder, const Bytes& jpeg, int bits_per_pixel) {
    Picture picture;
    uint8_t* pixels = nullptr;
    const int done =
        decoder(jpeg.data(), static_cast<int>(jpeg.size()), pixels, picture.width, picture.height);
    EXPECT_EQ(done, pixels != nullptr);
    const std::unique_ptr<uint8_t[]> owner(pixels);
    if (done)
        picture.pixels.assign(pixels, pixels + picture.width * picture.height * bits_per_pixel / 8);
    return picture;
}

double mean_difference(const Bytes& a, const Bytes& b) {
    EXPECT_EQ(a.size(), b.size());
    double sum = 0;
    for (size_t i = 0; i < a.size(); ++i) sum += std::abs(a[i] - b[i]);
    return sum / static_cast<double>(a.size());
}

// Writes a JPEG file with libjpeg itself, because our functions write only three colours, and no
// progressive files. Each pixel has `components` colours, all of value 77.
Bytes foreign(int width, int height, int components, bool progressive = false) {
    jpeg_error_mgr errors;
    jpeg_compress_struct codec{};
    codec.err = jpeg_std_error(&errors);
    jpeg_create_compress(&codec);
    unsigned char* out = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&codec, &out, &size);
    codec.image_width = width;
    codec.image_height = height;
    codec.input_components = components;
    codec.in_color_space = components == 1   ? JCS_GRAYSCALE
                           : components == 3 ? JCS_RGB
                           : components == 4 ? JCS_CMYK
                                             : JCS_UNKNOWN;
    jpeg_set_defaults(&codec);
    if (progressive) jpeg_simple_progression(&codec);
    jpeg_start_compress(&codec, TRUE);
    Bytes row(width * components, 77);
    unsigned char* const rows[] = {row.data()};
    for (int y = 0; y < height; ++y) jpeg_write_scanlines(&codec, const_cast<JSAMPARRAY>(rows), 1);
    jpeg_finish_compress(&codec);
    jpeg_destroy_compress(&codec);
    const Bytes jpeg(out, out + size);
    std::free(out);
    return jpeg;
}

TEST(Jpeg, PicturesComeBack) {
    Scene scene(0x1004);
    scene.noise = 1;
    const int width = scene.size.cx, height = scene.size.cy, size = width * height;
    const Bytes yv12 = scene.frame({{100, 100, 200, 80}});
    Bytes rgb(3 * size), bitmap(3 * size), yuyv(2 * size), out(jpeg_capacity(width, height));
    YV12_to_RGB24(yv12.data(), rgb.data(), width, height, 0);
    YV12_to_RGB24(yv12.data(), bitmap.data(), width, height, 1);
    RGB24_to_YUV422(rgb.data(), yuyv.data(), width, height);

    int length = 0;
    ASSERT_EQ(RGB24_to_JPEG(bitmap.data(), out.data(), length, width, height, 95), 1);
    const Bytes jpeg(out.begin(), out.begin() + length);
    EXPECT_EQ(jpeg[length - 2], 0xFF);
    EXPECT_EQ(jpeg[length - 1], 0xD9);

    // RGB24_to_JPEG has turned `bitmap` itself top-down, and exchanged red and blue in it.
    Rgb2Bgr(bitmap.data(), width, height);
    EXPECT_EQ(bitmap, rgb);

    const Picture decoded = decode(JPEG_to_RGB24, jpeg, 24);
    EXPECT_EQ(decoded.width, width);
    EXPECT_EQ(decoded.height, height);
    EXPECT_LT(mean_difference(decoded.pixels, rgb), 3);
    EXPECT_LT(mean_difference(decode(JPEG_to_YV12, jpeg, 12).pixels, yv12), 3);
    EXPECT_LT(mean_difference(decode(JPEG_to_YUV422, jpeg, 16).pixels, yuyv), 3);

    ASSERT_EQ(YV12_to_JPEG(yv12.data(), out.data(), length, width, height, 95), 1);
    EXPECT_EQ(Bytes(out.begin(), out.begin() + length), jpeg);
    ASSERT_EQ(YUV422_to_JPEG(yuyv.data(), out.data(), length, width, height, 95), 1);
    EXPECT_LT(mean_difference(
                  decode(JPEG_to_RGB24, Bytes(out.begin(), out.begin() + length), 24).pixels, rgb),
              3);
    const Bytes luma_first(out.begin(), out.begin() + length);
    for (size_t i = 0; i < yuyv.size(); i += 2) std::swap(yuyv[i], yuyv[i + 1]);
    JC_YDataIsEvenIndex(false);
    ASSERT_EQ(YUV422_to_JPEG(yuyv.data(), out.data(), length, width, height, 95), 1);
    JC_YDataIsEvenIndex(true);
    EXPECT_EQ(Bytes(out.begin(), out.begin() + length), luma_first);
    EXPECT_EQ(YV12_to_JPEG(yv12.data(), out.data(), length, 0, height, 95), 0);
}

TEST(Jpeg, TakesTheFilesOfOthers) {
    const Picture grey = decode(JPEG_to_RGB24, foreign(33, 17, 1), 24);
    EXPECT_EQ(grey.width, 33);
    EXPECT_EQ(grey.pixels, Bytes(33 * 17 * 3, 77));
    for (const int components : {2, 4})
        EXPECT_EQ(decode(JPEG_to_RGB24, foreign(33, 17, components), 24).pixels,
                  Bytes(33 * 17 * 3, 0));

    const Picture odd = decode(JPEG_to_YV12, foreign(33, 17, 3), 12);
    EXPECT_EQ(odd.width, 32);
    EXPECT_EQ(odd.height, 16);
    EXPECT_EQ(Bytes(odd.pixels.begin(), odd.pixels.begin() + 32 * 16),
              Bytes(32 * 16, odd.pixels[0]));
    EXPECT_EQ(decode(JPEG_to_YUV422, foreign(33, 17, 3), 16).width, 32);
    EXPECT_EQ(decode(JPEG_to_YUV422, foreign(1, 17, 3), 16).pixels.size(), 0u);

    // Decoding returns, whatever is missing or wrong in the file.
    const Bytes whole = foreign(64, 64, 3);
    for (size_t size = 0; size < whole.size(); size += 7) {
        decode(JPEG_to_YV12, Bytes(whole.begin(), whole.begin() + size), 12);
        Bytes changed = whole;
        changed[size] ^= 0x55;
        decode(JPEG_to_RGB24, changed, 24);
    }
    EXPECT_EQ(decode(JPEG_to_YV12, Bytes(100, 'x'), 12).width, 0);

    Bytes scans = foreign(64, 64, 1, true);
    EXPECT_EQ(decode(JPEG_to_RGB24, scans, 24).width, 64);
    const Bytes empty_scan = {0xFF, 0xDA, 0, 8, 1, 1, 0, 1, 63, 0x10};
    for (int i = 0; i < 3000; ++i)
        scans.insert(scans.end() - 2, empty_scan.begin(), empty_scan.end());
    EXPECT_EQ(decode(JPEG_to_RGB24, scans, 24).width, 0);

    // A header that promises 65,500 x 65,500 pixels.
    Bytes huge = whole;
    const uint8_t frame_header[] = {0xFF, 0xC0, 0, 17, 8};
    const auto at =
        std::search(huge.begin(), huge.end(), std::begin(frame_header), std::end(frame_header));
    ASSERT_NE(at, huge.end());
    at[5] = at[7] = 0xFF;
    at[6] = at[8] = 0xDC;
    EXPECT_EQ(decode(JPEG_to_RGB24, huge, 24).pixels.size(), 0u);
}

}  // namespace
