// Compares the recorder's encoder with libavcodec at the same quantiser: time, bytes a picture and
// the likeness to the original in decibels. Both get a drawn scene, or the beginning of the film
// that ZN_FOOTAGE names, which the tool ffmpeg reads.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <functional>

#include "codecs/testing/library_codec.h"
#include "codecs/testing/loaded_codec.h"

namespace {

using Block = std::vector<uint8_t>;

constexpr int kWidth = 704, kHeight = 480, kPictures = 100;
constexpr uint16_t kResolution = 0x1114;
// Full brightness and two colour planes of a quarter each: 337,920 + 2 * 84,480 = 506,880 bytes.
constexpr int kPictureSize = kWidth * kHeight * 3 / 2, kColour = kWidth * kHeight / 4;

std::vector<zntest::Picture> read_film(const std::string& film) {
    std::vector<zntest::Picture> pictures;
    const std::string command = "ffmpeg -v error -nostdin -i '" + film + "' -frames " +
                                std::to_string(kPictures) + " -s " + std::to_string(kWidth) + "x" +
                                std::to_string(kHeight) + " -pix_fmt yuv420p -f rawvideo -";
    FILE* const output = popen(command.c_str(), "r");
    // Reads each picture as a single item, so an incomplete one at the end is dropped. If the pipe
    // can't be opened, the result is empty, and measure reports it.
    for (zntest::Picture picture(kPictureSize);
         output && fread(picture.data(), picture.size(), 1, output) == 1;) {
        // ffmpeg writes the order Y, U, V. Our encoder takes Y, V, U.
        pictures.push_back(picture);
        // V is the last plane and U lies right before it, both of the same size, so swapping them
        // in place gives the encoder's order.
        const auto v = pictures.back().end() - kColour;
        std::swap_ranges(v - kColour, v, v);
    }
    if (output) pclose(output);
    return pictures;
}

const std::vector<zntest::Picture>& pictures() {
    // Made at the first call and then kept, so both encoders get the same pictures.
    static const auto all = [] {
        if (const char* const film = std::getenv("ZN_FOOTAGE")) return read_film(film);
        const zntest::Scene scene(kWidth, kHeight);
        std::vector<zntest::Picture> pictures;
        for (int i = 0; i < kPictures; ++i) pictures.push_back(scene.picture(i));
        return pictures;
    }();
    return all;
}

// Times only the encoding. Sizes and likeness come afterwards from the blocks of the last round.
void measure(benchmark::State& state,
             const std::function<Block(const zntest::Picture&, bool key)>& encode) {
    // This first call also loads or draws the pictures, before the timed loop starts.
    if (pictures().empty()) return state.SkipWithError("ffmpeg cannot read the film");
    std::vector<Block> blocks;
    for (auto _ : state) {
        // Emptying the list makes the first picture of every round a key picture again, as the key
        // flag is blocks.empty().
        blocks.clear();
        for (const zntest::Picture& picture : pictures())
            blocks.push_back(encode(picture, blocks.empty()));
    }
    double bytes = 0, decibels = 0;
    // Block i is compared with picture i, so the decoder is asked to give each picture without
    // delay.
    zntest::LibraryCodec decoder(zntest::LibraryCodec::kDecoder, kWidth, kHeight,
                                 {{"flags", "+low_delay"}});
    for (size_t i = 0; i < blocks.size(); ++i) {
        bytes += static_cast<double>(blocks[i].size());
        // A block that yields no picture adds no decibels but still counts in the mean, which then
        // drops.
        if (const AVFrame* const shown = decoder.decode(&blocks[i]))
            decibels += zntest::likeness(zntest::to_picture(*shown), pictures()[i]);
    }
    const auto count = static_cast<double>(blocks.size());
    state.counters["bytes"] = bytes / count;
    state.counters["dB"] = decibels / count;
    // Lets the library report pictures a second, over all rounds.
    state.SetItemsProcessed(state.iterations() * static_cast<int64_t>(blocks.size()));
}

void record_encoder(benchmark::State& state) {
    const auto encoder = zntest::load_codec<zn::Encoder>(u"record.enc");
    encoder->Create(kResolution);
    encoder->SetVal(zn::Encoder::kQuality, 90);
    // Used again for every picture, with room for as many bytes as an uncompressed one; the lambda
    // copies out what was written.
    Block room(kPictureSize);
    measure(state, [&](const zntest::Picture& picture, bool key) {
        const int size = encoder->Encode(picture.data(), room.data(), key);
        // A negative size becomes an empty block instead of an invalid range.
        return Block(room.begin(), room.begin() + std::max(size, 0));
    });
}
BENCHMARK(record_encoder)->Unit(benchmark::kMillisecond);

void libavcodec(benchmark::State& state) {
    // 5 is record.enc's quantiser for 90 percent. libavcodec counts 118 for each step.
    const std::string quality = std::to_string(5 * 118);
    // The quantiser is fixed, without a target bit rate. A key picture is due only after 600
    // pictures, more than the 100 here, so the encoder adds none between those that measure asks
    // for.
    zntest::LibraryCodec encoder(zntest::LibraryCodec::kEncoder, kWidth, kHeight,
                                 {{"flags", "+qscale"}, {"global_quality", quality}, {"g", "600"}});
    measure(state, [&](const zntest::Picture& picture, bool key) {
        return encoder.encode(&picture, key).at(0);
    });
}
BENCHMARK(libavcodec)->Unit(benchmark::kMillisecond);

}  // namespace
