// Measures what each operation on a picture costs. Most are compared with libswscale or
// libjpeg-turbo doing nearly the same; the library's row follows ours.
//
// One camera delivers at most 30 pictures a second. Motion detection for 16 cameras may take a
// quarter of a core, so one detection must take less than 520 us.

#include <benchmark/benchmark.h>

#include <cstdio>
#include <memory>

#include <jpeglib.h>
extern "C" {
#include <libswscale/swscale.h>
}

#include "media/base/pixels/plane_scaler.h"
#include "media/base/pixels/scale.h"
#include "media/image/adjust.h"
#include "media/image/convert.h"
#include "media/image/jpeg.h"
#include "media/image/motion/motion_detection.h"
#include "media/image/testing/scene.h"

using namespace zn;

namespace {

using Bytes = std::vector<uint8_t>;

constexpr int kWidth = 704, kHeight = 480, kSize = kWidth * kHeight;

const Bytes& street() {
    static const Bytes picture = zntest::Scene(0x1004).frame({{100, 100, 200, 80}});
    return picture;
}

const Bytes& street_rgb() {
    static const Bytes picture = [] {
        Bytes rgb(3 * kSize);
        YV12_to_RGB24(street().data(), rgb.data(), kWidth, kHeight, 0);
        return rgb;
    }();
    return picture;
}

struct Layout {
    uint8_t* planes[4] = {};
    int strides[4] = {};

    Layout(AVPixelFormat format, const uint8_t* data, int width, int height) {
        planes[0] = const_cast<uint8_t*>(data);
        strides[0] = format == AV_PIX_FMT_BGR24     ? 3 * width
                     : format == AV_PIX_FMT_YUYV422 ? 2 * width
                                                    : width;
        if (format != AV_PIX_FMT_YUV420P) return;
        planes[2] = planes[0] + width * height;
        planes[1] = planes[2] + width * height / 4;
        strides[1] = strides[2] = width / 2;
    }
};

void swscale(benchmark::State& state, AVPixelFormat from, const Bytes& in, SIZE from_size,
             AVPixelFormat to, SIZE to_size) {
    Bytes out(3 * to_size.cx * to_size.cy);
    const Layout source(from, in.data(), from_size.cx, from_size.cy);
    const Layout target(to, out.data(), to_size.cx, to_size.cy);
    const std::unique_ptr<SwsContext, void (*)(SwsContext*)> context(
        sws_getContext(from_size.cx, from_size.cy, from, to_size.cx, to_size.cy, to,
                       SWS_FAST_BILINEAR, nullptr, nullptr, nullptr),
        sws_freeContext);
    for (auto _ : state) {
        sws_scale(context.get(), source.planes, source.strides, 0, from_size.cy, target.planes,
                  target.strides);
        benchmark::ClobberMemory();
    }
}

constexpr SIZE kFull = {kWidth, kHeight};

void yv12_to_rgb24(benchmark::State& state) {
    Bytes out(3 * kSize);
    for (auto _ : state) {
        YV12_to_RGB24(street().data(), out.data(), kWidth, kHeight, 1);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(yv12_to_rgb24);

void yv12_to_rgb24_swscale(benchmark::State& state) {
    swscale(state, AV_PIX_FMT_YUV420P, street(), kFull, AV_PIX_FMT_BGR24, kFull);
}
BENCHMARK(yv12_to_rgb24_swscale);

void rgb24_to_yv12(benchmark::State& state) {
    Bytes out(kSize * 3 / 2);
    for (auto _ : state) {
        RGB24_to_YV12(street_rgb().data(), out.data(), kWidth, kHeight);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(rgb24_to_yv12);

void rgb24_to_yv12_swscale(benchmark::State& state) {
    swscale(state, AV_PIX_FMT_BGR24, street_rgb(), kFull, AV_PIX_FMT_YUV420P, kFull);
}
BENCHMARK(rgb24_to_yv12_swscale);

// Source size, then target size: every ratio that scaleb_yv12 offers.
constexpr SIZE kScales[][2] = {
    {{704, 480}, {704, 480}}, {{704, 240}, {704, 480}}, {{704, 480}, {704, 240}},
    {{704, 480}, {704, 120}}, {{352, 480}, {704, 480}}, {{352, 240}, {704, 480}},
    {{704, 480}, {352, 480}}, {{704, 480}, {352, 240}}, {{704, 480}, {176, 480}},
    {{704, 480}, {176, 240}}, {{704, 480}, {176, 120}},
};

void planar_sizes(benchmark::internal::Benchmark* bench) {
    for (const auto& [from, to] : kScales) bench->Args({from.cx, from.cy, to.cx, to.cy});
}

void packed_sizes(benchmark::internal::Benchmark* bench) {
    for (const auto& [from, to] : kScales) {
        const bool only_lower = from.cx == to.cx && from.cy > to.cy;
        if (!only_lower) bench->Args({from.cx, from.cy, to.cx, to.cy});
    }
}

SIZE size_of(const benchmark::State& state, int first) {
    return {static_cast<int32_t>(state.range(first)), static_cast<int32_t>(state.range(first + 1))};
}

void scale(benchmark::State& state) {
    const SIZE from = size_of(state, 0), to = size_of(state, 2);
    Bytes out(to.cx * to.cy * 3 / 2);
    for (auto _ : state) {
        scaleb_yv12(out.data(), to.cx, to.cy, to.cx, street().data(), from.cx, from.cy, from.cx);
        benchmark::ClobberMemory();
    }
}

void scale_swscale(benchmark::State& state) {
    swscale(state, AV_PIX_FMT_YUV420P, street(), size_of(state, 0), AV_PIX_FMT_YUV420P,
            size_of(state, 2));
}
BENCHMARK(scale)->Apply(planar_sizes);
BENCHMARK(scale_swscale)->Apply(planar_sizes);

// Scales to the size that one of sixteen views has on a screen.
void view_sizes(benchmark::internal::Benchmark* bench) {
    bench->Args({704, 480, 480, 270})->Args({352, 240, 400, 250});
}

void scale_to_any_size(benchmark::State& state) {
    const SIZE from = size_of(state, 0), to = size_of(state, 2);
    Bytes out(to.cx * to.cy + PlaneScaler::kBlock);
    PlaneScaler luma(from, to), both_chromas({from.cx / 2, from.cy}, {to.cx / 2, to.cy});
    for (auto _ : state) {
        luma.scale(street().data(), from.cx, out.data(), to.cx);
        both_chromas.scale(street().data() + from.cx * from.cy, from.cx / 2, out.data(), to.cx / 2);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(scale_to_any_size)->Apply(view_sizes);
BENCHMARK(scale_swscale)->Apply(view_sizes);

// Scales the bytes of an RGB picture as if they were packed YUV. The time does not depend on what
// the bytes show.
void scale_packed(benchmark::State& state) {
    const SIZE from = size_of(state, 0), to = size_of(state, 2);
    Bytes out(to.cx * to.cy * 2);
    for (auto _ : state) {
        scaleb_yuv422(out.data(), to.cx, to.cy, 2 * to.cx, street_rgb().data(), from.cx, from.cy,
                      2 * from.cx);
        benchmark::ClobberMemory();
    }
}

void scale_packed_swscale(benchmark::State& state) {
    swscale(state, AV_PIX_FMT_YUYV422, street_rgb(), size_of(state, 0), AV_PIX_FMT_YUYV422,
            size_of(state, 2));
}
BENCHMARK(scale_packed)->Apply(packed_sizes);
BENCHMARK(scale_packed_swscale)->Apply(packed_sizes);

void motion(benchmark::State& state) {
    zntest::Scene scene(0x1004);
    const Bytes frames[] = {scene.frame(), scene.frame({{100, 100, 200, 80}})};
    const std::unique_ptr<MotionDetector> detector(CreateMotDet());
    const Bytes row(16, 1);
    const std::vector<const uint8_t*> map(16, row.data());
    SetMotDetZone(detector.get(), 0, 1);
    SetMotDetBlk(detector.get(), 0, map.data(), 16, 16);
    int i = 0;
    for (auto _ : state)
        benchmark::DoNotOptimize(MotDet(detector.get(), frames[++i % 2].data(), scene.format));
}
BENCHMARK(motion);

void jpeg(benchmark::State& state) {
    Bytes picture = street_rgb(), out(jpeg_capacity(kWidth, kHeight));
    int length;
    FlipImage(picture.data(), kWidth, kHeight);
    for (auto _ : state) {
        RGB24_to_JPEG(picture.data(), out.data(), length, kWidth, kHeight, 85);
        // Undoes what RGB24_to_JPEG did to the picture, so that each round compresses the same.
        state.PauseTiming();
        FlipImage(picture.data(), kWidth, kHeight);
        Rgb2Bgr(picture.data(), kWidth, kHeight);
        state.ResumeTiming();
    }
}
BENCHMARK(jpeg);

void jpeg_turbo(benchmark::State& state) {
    jpeg_error_mgr errors;
    jpeg_compress_struct codec{};
    codec.err = jpeg_std_error(&errors);
    jpeg_create_compress(&codec);
    Bytes out(jpeg_capacity(kWidth, kHeight));
    for (auto _ : state) {
        unsigned char* target = out.data();
        unsigned long size = out.size();
        jpeg_mem_dest(&codec, &target, &size);
        codec.image_width = kWidth;
        codec.image_height = kHeight;
        codec.input_components = 3;
        codec.in_color_space = JCS_EXT_BGR;
        jpeg_set_defaults(&codec);
        jpeg_set_quality(&codec, 85, FALSE);
        jpeg_start_compress(&codec, TRUE);
        for (int y = 0; y < kHeight; ++y) {
            auto* row = const_cast<uint8_t*>(&street_rgb()[3 * kWidth * y]);
            jpeg_write_scanlines(&codec, &row, 1);
        }
        jpeg_finish_compress(&codec);
    }
    jpeg_destroy_compress(&codec);
}
BENCHMARK(jpeg_turbo);

void filter(benchmark::State& state) {
    Bytes out(3 * kSize);
    for (auto _ : state)
        Filtering(street_rgb().data(), out.data(), kWidth, kHeight, FLT_SHARP_1, 3, 3);
}
BENCHMARK(filter);

void contrast(benchmark::State& state) {
    Bytes out(3 * kSize);
    for (auto _ : state) Contrast(street_rgb().data(), out.data(), kWidth, kHeight, 160);
}
BENCHMARK(contrast);

}  // namespace
