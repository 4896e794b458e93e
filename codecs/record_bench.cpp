// Pictures a second of the recorder's encoder, beside libavcodec called directly with the same
// settings.
#include <benchmark/benchmark.h>

#include "codecs/testing/library_codec.h"
#include "codecs/testing/loaded_codec.h"

namespace {

constexpr int kWidth = 704, kHeight = 480;

const std::vector<zntest::Picture>& pictures() {
    static const auto all = [] {
        const zntest::Scene scene(kWidth, kHeight);
        std::vector<zntest::Picture> pictures;
        for (int i = 0; i < 50; ++i) pictures.push_back(scene.picture(i));
        return pictures;
    }();
    return all;
}

void record_encoder(benchmark::State& state) {
    const auto encoder = zntest::load_codec<zn::Encoder>(u"record.enc");
    encoder->Create(0x1114);
    encoder->SetVal(zn::Encoder::kQuality, 90);
    std::vector<uint8_t> block(pictures()[0].size());
    for (auto _ : state)
        for (size_t i = 0; i < pictures().size(); ++i)
            if (encoder->Encode(pictures()[i].data(), block.data(), i == 0) <= 0)
                state.SkipWithError("encoding");
    state.SetItemsProcessed(state.iterations() * 50);
}
BENCHMARK(record_encoder)->Unit(benchmark::kMillisecond);

void libavcodec(benchmark::State& state) {
    const std::string quality = std::to_string(5 * 118);  // the encoder's quantiser for 90 percent
    zntest::LibraryCodec encoder(zntest::LibraryCodec::kEncoder, kWidth, kHeight,
                                 {{"flags", "+qscale"}, {"global_quality", quality}, {"g", "600"}});
    for (auto _ : state)
        for (size_t i = 0; i < pictures().size(); ++i) encoder.encode(&pictures()[i], i == 0);
    state.SetItemsProcessed(state.iterations() * 50);
}
BENCHMARK(libavcodec)->Unit(benchmark::kMillisecond);

}  // namespace
