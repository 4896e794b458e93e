#include "tests/recorder/playback.h"

#include <algorithm>

#include "media/base/video_formats.h"
#include "services/runtime/codec_loading.h"
#include "store/blockdb/catalogue/identity.h"
#include "store/recdb/playback/reader.h"
#include "store/recdb/queries/timeline_queries.h"

namespace zntest {

using namespace zn;

static bool decodes(std::unique_ptr<Decoder>& decoder, const ZNGUID& codec, const uint8_t* data,
                    uint32_t length, uint16_t* resolution) {
    if (!decoder) {
        decoder.reset(znafLoadDecoder(u"codec", &codec));
        if (!decoder || !decoder->Create()) return false;
    }
    return decoder->Decode(data, length, resolution, nullptr) && decoder->GetOutput(nullptr);
}

int Played::count(utime from, utime to) const {
    return std::ranges::count_if(
        pictures, [&](const Picture& each) { return each.time >= from && each.time <= to; });
}

Played play_all(const std::u16string& storage, int camera) {
    Played played;
    const auto open = std::make_unique<tagZNBOpen>();
    open->flags = kOpenCatalogue;
    open->count = 1;
    storage.copy(open->storages[0].path, std::size(open->storages[0].path) - 1);
    ZNBEngine* opened = nullptr;
    OpenZNB(open.get(), &opened, kAnyKind, 0, 0);
    const std::unique_ptr<ZNBEngine> engine(opened);
    ZNBReader* reader;
    if (!engine || engine->CreateReader({.channel = uint32_t(camera)}, &reader)) return played;
    reader->SetStorages(*open);

    utime first, last;
    GetRecordedPeriod(storage.c_str(), first, last);
    std::unique_ptr<Decoder> video, audio;
    tagZNBFRAME picture, sound;
    uint32_t result = reader->ReadVideo(&picture, first, 1, 0);
    // The seconds recorded before an event may begin between two key frames. Their first picture
    // needs the key frame before it.
    if (result == kStoreOk && !is_key(picture.kind)) result = reader->ReadKeyFrameOf(&picture);
    for (; result == kStoreOk; result = reader->ReadNextVideo(&picture, &sound, 1, 1)) {
        played.pictures.push_back({picture.time, picture.type});
        uint16_t resolution = picture.video.resolution;
        played.undecodable +=
            !decodes(video, picture.codec, picture.data, picture.length, &resolution);
        if (const uint8_t* const planes = video ? video->GetOutput(nullptr) : nullptr) {
            const SIZE size = frame_size(resolution);
            const uint8_t* const middle = planes + size.cx * size.cy * 9 / 8 + size.cx / 4;
            played.red = middle[0];
            played.blue = middle[size.cx * size.cy / 4];
        }
        if (sound.audio_length == 0) continue;
        played.seconds_of_sound++;
        played.undecodable +=
            !decodes(audio, sound.audio_codec, sound.audio_data, sound.audio_length, nullptr);
    }
    return played;
}

}  // namespace zntest
