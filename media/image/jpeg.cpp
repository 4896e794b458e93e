#include "media/image/jpeg.h"

#include <atomic>
#include <csetjmp>
#include <cstddef>
#include <cstdio>
#include <cstring>
#include <memory>
#include <new>
#include <vector>

// The library's headers need <cstdio> before them.
#include <jerror.h>
#include <jpeglib.h>

#include "common/diagnostics/debug_output.h"
#include "media/base/pixels/colour_rows.h"
#include "media/image/adjust.h"
#include "media/image/convert.h"

namespace zn {
namespace {

using Pixels = std::unique_ptr<uint8_t[]>;

constexpr uint64_t kMostPixels = 1 << 25;  // an 8K picture has fewer
// A scan may take only a few bytes of the file, and costs work for the whole picture. Encoders make
// about ten.
constexpr int kMostScans = 64;

std::atomic<bool> packed_luma_first = true;

Pixels allocate(uint64_t size) { return Pixels(new (std::nothrow) uint8_t[size]); }

struct Errors : jpeg_error_mgr {
    jmp_buf leave;
};

void report(j_common_ptr codec) {
    char text[JMSG_LENGTH_MAX];
    codec->err->format_message(codec, text);
    ZnTrace(u"JPEG Error: %hs\n", text);
}

[[noreturn]] void fail(j_common_ptr codec) {
    report(codec);
    std::longjmp(static_cast<Errors*>(codec->err)->leave, 1);
}

// An error of the library leaves `work` without running destructors, so `work` may own nothing
// itself.
template <class Codec, class Work>
int run(Codec& codec, Work work) {
    Errors errors;
    codec.err = jpeg_std_error(&errors);
    errors.output_message = report;
    errors.error_exit = fail;
    const int done = setjmp(errors.leave) ? 0 : work();
    jpeg_destroy(reinterpret_cast<j_common_ptr>(&codec));
    return done;
}

// Makes a full buffer an error. The library's own memory target would replace the buffer, but ours
// belongs to the caller.
boolean refuse_more(j_compress_ptr codec) {
    codec->err->msg_code = JERR_FILE_WRITE;
    fail(reinterpret_cast<j_common_ptr>(codec));
}

void limit_scans(j_common_ptr codec) {
    if (reinterpret_cast<j_decompress_ptr>(codec)->input_scan_number <= kMostScans) return;
    codec->err->msg_code = JERR_BAD_PROG_SCRIPT;
    codec->err->msg_parm.i[0] = kMostScans + 1;
    fail(codec);
}

int compress(const uint8_t* top_row, int stride, J_COLOR_SPACE colours, uint8_t* out,
             size_t capacity, int& length, int width, int height, int quality) {
    jpeg_compress_struct codec{};
    jpeg_destination_mgr target{};
    target.next_output_byte = out;
    target.free_in_buffer = capacity;
    target.init_destination = target.term_destination = [](j_compress_ptr) {};
    target.empty_output_buffer = refuse_more;
    return run(codec, [&] {
        jpeg_create_compress(&codec);
        codec.dest = &target;
        codec.image_width = width;
        codec.image_height = height;
        codec.input_components = 3;
        codec.in_color_space = colours;
        jpeg_set_defaults(&codec);
        jpeg_set_quality(&codec, quality, FALSE);
        jpeg_start_compress(&codec, TRUE);
        for (int y = 0; y < height; ++y) {
            auto* row = const_cast<uint8_t*>(top_row + static_cast<ptrdiff_t>(stride) * y);
            jpeg_write_scanlines(&codec, &row, 1);
        }
        jpeg_finish_compress(&codec);
        length = static_cast<int>(capacity - target.free_in_buffer);
        return 1;
    });
}

// Turns a bottom-up bitmap into top-down R, G, B in one pass.
void turn_bitmap(uint8_t* picture, int width, int height) {
    const ptrdiff_t stride = bitmap_stride(width);
    const auto exchange = colour_rows().bgr_to_rgb;
    std::vector<uint8_t> kept(stride);
    uint8_t *upper = picture, *lower = picture + stride * (height - 1);
    for (; upper < lower; upper += stride, lower -= stride) {
        std::memcpy(kept.data(), upper, stride);
        exchange(lower, upper, width);
        exchange(kept.data(), lower, width);
    }
    if (upper == lower) exchange(upper, upper, width);
}

using ToRgb = void (*)(const uint8_t*, uint8_t*, int, int, int);

int yuv_to_jpeg(ToRgb convert, const uint8_t* yuv, uint8_t* out, int& length, int width, int height,
                int quality) {
    if (!yuv || !out || width < 1 || height < 1 || width % 2 || height % 2) return 0;
    const Pixels rgb = allocate(3 * static_cast<uint64_t>(width) * height);
    if (!rgb) return 0;
    convert(yuv, rgb.get(), width, height, 0);
    return compress(rgb.get(), 3 * width, JCS_EXT_BGR, out, jpeg_capacity(width, height), length,
                    width, height, quality);
}

// Decodes a file, and lets `convert(rgb, stride, yuv)` make a new picture, without the last column
// or row of an odd size.
template <class Convert>
int jpeg_to_yuv(const uint8_t* jpeg, int length, uint8_t*& picture, int& width, int& height,
                int bits_per_pixel, Convert convert) {
    uint8_t* decoded;
    picture = nullptr;
    if (!JPEG_to_RGB24(jpeg, length, decoded, width, height)) return 0;
    const Pixels rgb(decoded);
    const int stride = 3 * width;
    width &= ~1;
    height &= ~1;
    if (!width || !height) return 0;
    Pixels yuv = allocate(static_cast<uint64_t>(width) * height * bits_per_pixel / 8);
    if (!yuv) return 0;
    convert(rgb.get(), stride, yuv.get());
    picture = yuv.release();
    return 1;
}

}  // namespace

int RGB24_to_JPEG(uint8_t* picture, uint8_t* out, int& length, int width, int height, int quality) {
    if (!picture || !out || width < 1 || height < 1) return 0;
    turn_bitmap(picture, width, height);
    return compress(picture, static_cast<int>(bitmap_stride(width)), JCS_RGB, out,
                    jpeg_capacity(width, height), length, width, height, quality);
}

int YV12_to_JPEG(const uint8_t* yv12, uint8_t* out, int& length, int width, int height,
                 int quality) {
    return yuv_to_jpeg(YV12_to_RGB24, yv12, out, length, width, height, quality);
}

void JC_YDataIsEvenIndex(bool luma_first) { packed_luma_first = luma_first; }

int YUV422_to_JPEG(const uint8_t* yuyv, uint8_t* out, int& length, int width, int height,
                   int quality) {
    Pixels turned;
    if (!packed_luma_first && yuyv && width > 0 && height > 0) {
        const size_t size = size_t{2} * width * height;
        turned = allocate(size);
        if (!turned) return 0;
        for (size_t i = 0; i < size; ++i) turned[i] = yuyv[i ^ 1];
        yuyv = turned.get();
    }
    return yuv_to_jpeg(YUV422_to_RGB24, yuyv, out, length, width, height, quality);
}

int JPEG_to_RGB24(const uint8_t* jpeg, int length, uint8_t*& picture, int& width, int& height) {
    picture = nullptr;
    width = height = 0;
    if (!jpeg || length < 1) return 0;
    jpeg_decompress_struct codec{};
    jpeg_progress_mgr progress{};
    progress.progress_monitor = limit_scans;
    Pixels pixels;
    const int done = run(codec, [&] {
        jpeg_create_decompress(&codec);
        codec.progress = &progress;
        jpeg_mem_src(&codec, jpeg, length);
        jpeg_read_header(&codec, TRUE);
        const uint64_t count = uint64_t{codec.image_width} * codec.image_height;
        if (count > kMostPixels) return 0;
        pixels = allocate(3 * count);
        if (!pixels) return 0;
        if (codec.num_components != 1 && codec.num_components != 3) {
            std::memset(pixels.get(), 0, 3 * count);
            return 1;
        }
        codec.out_color_space = JCS_EXT_BGR;
        jpeg_start_decompress(&codec);
        while (codec.output_scanline < codec.output_height) {
            uint8_t* row = pixels.get() + 3 * size_t{codec.image_width} * codec.output_scanline;
            jpeg_read_scanlines(&codec, &row, 1);
        }
        jpeg_finish_decompress(&codec);
        return 1;
    });
    if (!done) return 0;
    width = static_cast<int>(codec.image_width);
    height = static_cast<int>(codec.image_height);
    picture = pixels.release();
    return 1;
}

int JPEG_to_YV12(const uint8_t* jpeg, int length, uint8_t*& picture, int& width, int& height) {
    return jpeg_to_yuv(jpeg, length, picture, width, height, 12,
                       [&](const uint8_t* rgb, int stride, uint8_t* yv12) {
                           RGB24_to_YV12(rgb, yv12, width, height, nullptr, nullptr, stride);
                       });
}

int JPEG_to_YUV422(const uint8_t* jpeg, int length, uint8_t*& picture, int& width, int& height) {
    return jpeg_to_yuv(jpeg, length, picture, width, height, 16,
                       [&](const uint8_t* rgb, int stride, uint8_t* yuyv) {
                           for (int y = 0; y < height; ++y, rgb += stride, yuyv += 2 * width)
                               colour_rows().bgr_to_yuyv(rgb, yuyv, width);
                       });
}

}  // namespace zn
