#include "tests/recording/clip.h"

#include <dlfcn.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <string_view>

#include "codecs/testing/loaded_codec.h"
#include "common/time/utime.h"
#include "media/base/video_formats.h"

namespace zntest {

namespace {

constexpr int kSamples = 16000;  // a second of sound

uint16_t checksum(const uint8_t* data, uint32_t length) {
    const std::string_view text(reinterpret_cast<const char*>(data), length);
    return static_cast<uint16_t>(std::hash<std::string_view>()(text));
}

std::unique_ptr<Encoder> load_encoder(const char16_t* file) {
    auto encoder = load_codec<Encoder>(file);
    const char* reason = encoder ? nullptr : dlerror();
    if (!encoder) throw std::runtime_error(reason ? reason : "no such codec");
    return encoder;
}

std::vector<uint8_t> hum(int second) {
    std::vector<uint8_t> samples(kSamples);
    for (int i = 0; i < kSamples; i++) {
        samples[i] = static_cast<uint8_t>(128 + 60 * std::sin(i * (0.1 + 0.01 * second)));
    }
    return samples;
}

}  // namespace

Clip::Clip(int camera, const ClipFormat& format) : rate_(format.rate) {
    const auto encoder = load_encoder(u"record.enc");
    encoder->Create(format.video.resolution);
    for (int i = 0; i < format.rate * format.seconds; i++) {
        const Picture picture = original(camera, i, format.video);
        std::vector<uint8_t> data(picture.size());
        const int size = encoder->Encode(picture.data(), data.data(), i % format.rate == 0);
        data_.emplace_back(data.begin(), data.begin() + std::max(size, 0));
        const uint32_t length = static_cast<uint32_t>(data_.back().size());
        const uint32_t sum = checksum(data_.back().data(), length);
        pictures_.push_back({.value = sum << 16 | static_cast<uint32_t>(i),
                             .kind = encoder->GetFrameType() == 1 ? kFrameKey : kFrameDependent,
                             .video = format.video,
                             .codec = encoder->GetTypeId(),
                             .data = data_.back().data(),
                             .length = length});
    }

    const auto sound_encoder = load_encoder(u"gsm610audio.enc");
    for (int second = 0; second < format.seconds; second++) {
        std::vector<uint8_t> data(kSamples);
        const int bits = sound_encoder->Encode(hum(second).data(), data.data(), kSamples);
        data_.emplace_back(data.begin(), data.begin() + bits / 8);
        const uint32_t length = static_cast<uint32_t>(data_.back().size());
        sounds_.push_back({.duration = checksum(data_.back().data(), length),
                           .audio = {kSamples, 1, 8},
                           .audio_codec = sound_encoder->GetTypeId(),
                           .audio_data = data_.back().data(),
                           .audio_length = length});
    }
}

int Clip::NextPicture(int number, bool key) const {
    const int next = key ? (number / rate_ + 1) * rate_ : number + 1;
    return next % static_cast<int>(pictures_.size());
}

const tagZNBFRAME& Clip::sound(utime time) const {
    return sounds_[time / kSecond % sounds_.size()];
}

Picture original(int camera, int number, const VIDDATFMT& format) {
    const SIZE size = frame_size(format.resolution);
    static const Scene scene(size.cx, size.cy);
    return scene.picture(camera * 1000 + number);
}

bool is_whole_picture(const tagZNBFRAME& frame) {
    return frame.value >> 16 == checksum(frame.data, frame.length) && frame.codec != ZNGUID{} &&
           frame_size(frame.video.resolution).cx != 0;
}

bool is_whole_sound(const tagZNBFRAME& frame) {
    return frame.duration == checksum(frame.audio_data, frame.audio_length) &&
           frame.audio == AUDDATFMT{kSamples, 1, 8};
}

int picture_number(const tagZNBFRAME& frame) { return frame.value & 0xFFFF; }

}  // namespace zntest
