// Measures how many pictures a second the decoder manages, and libavcodec with one thread. Both get
// the same stream, in full size with 1.5 million bits a second.
#include <benchmark/benchmark.h>

#include "codecs/mpeg4core/mpeg4_core.h"
#include "codecs/testing/library_codec.h"

namespace {

constexpr int kWidth = 704, kHeight = 480;

const std::vector<std::vector<uint8_t>>& stream() {
    static const auto blocks =
        zntest::encode_scene(kWidth, kHeight, 250, {{"b", "1500000"}, {"g", "25"}});
    return blocks;
}

void core(benchmark::State& state) {
    size_t bytes = 0, pictures = 0;
    zntest::Picture picture(kWidth * kHeight * 3 / 2);
    stream();  // is made before the clock starts
    for (auto _ : state) {
        zn::mpeg4::Mpeg4Core core(kWidth, kHeight);
        for (const auto& block : stream()) {
            core.decode(block.data(), block.size());
            core.decoded().copy_to(picture.data(), kWidth, kHeight);
            bytes += block.size();
            ++pictures;
        }
    }
    state.SetItemsProcessed(static_cast<int64_t>(pictures));
    state.counters["bits_a_picture"] =
        static_cast<double>(bytes) * 8 / static_cast<double>(pictures);
}
BENCHMARK(core)->Unit(benchmark::kMillisecond);

void libavcodec(benchmark::State& state) {
    size_t pictures = 0;
    for (auto _ : state) {
        zntest::LibraryCodec decoder(zntest::LibraryCodec::kDecoder, kWidth, kHeight, {});
        for (const auto& block : stream()) pictures += decoder.decode(&block) != nullptr;
        pictures += decoder.decode(nullptr) != nullptr;
    }
    state.SetItemsProcessed(static_cast<int64_t>(pictures));
}
BENCHMARK(libavcodec)->Unit(benchmark::kMillisecond);

}  // namespace
