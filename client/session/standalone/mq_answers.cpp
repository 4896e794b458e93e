#include "client/session/standalone/mq_answers.h"

#include <algorithm>

#include "client/session/transport.h"
#include "config/records/cameras.h"
#include "config/records/system.h"
#include "config/setup_types.h"
#include "media/base/stream_header.h"
#include "media/base/video_formats.h"
#include "platform/text/utf.h"
#include "store/blockdb/formats.h"

namespace zn::mq {
namespace {

constexpr int16_t kWithheldRights[] = {111, 112, 113, 123, 124, 125, 134, 135, 136, 137, 138,
                                       141, 152, 153, 154, 155, 161, 162, 163, 164, 165, 166};

struct Model {
    std::string_view mark;
    uint32_t cameras, alarm_inputs, alarm_outputs;
};
constexpr Model kModels[] = {{"07", 16, 16, 4}, {"12", 8, 8, 4}, {"13", 4, 4, 4}};
constexpr size_t kMarkAt = 3100, kMarkSize = 2;
constexpr uint16_t kModelCode = 0x1004;

constexpr size_t kCameraBlockSize = 788, kPictureBlockSize = 296;
constexpr size_t kBrightnessAt = 36, kContrastAt = 52, kHueAt = 68;
constexpr uint16_t kMiddleSaturation = 127;

constexpr ZNGUID kCodec{
    0x0FC2E8CE, 0xA4DB, 0x496B, {0xAA, 0x8B, 0x37, 0x62, 0xA2, 0x65, 0x0F, 0x87}};

constexpr utime kSlot = 5 * kSecond;
// Our kinds of recording, in the order of the recorder's numbers. When one slot has several, the
// last one in this list counts.
constexpr uint32_t kSpanKinds[] = {kRecContinuous, kRecMotion, kRecAlarm | kRecPrealarm, kRecAlarm};

std::string_view text_at(PacketView block, size_t offset, size_t size) {
    const std::string_view field(reinterpret_cast<const char*>(&block[offset]), size);
    return field.substr(0, field.find('\0'));
}

std::u16string camera_name(PacketView block, uint32_t camera) {
    constexpr size_t kFirstName = 4, kNameSize = 32;
    return platform::to_utf16(text_at(block, kFirstName + camera * kNameSize, kNameSize));
}

// Five seconds of the timeline, for all channels.
struct Slot {
    struct Entry {
        uint8_t channel, kind, unused[2];
    };
    int64_t time = 0;
    std::vector<Entry> groups[kChannels];

    void fields(Fields& f) {
        f(time);
        f.unused(4);
        for (auto& group : groups) f.counted<uint16_t>(group);
    }

    // The kind of recording of a channel; 0 without a recording.
    uint32_t span_kind(uint32_t channel) const {
        int highest = -1;
        for (const auto& group : groups) {
            for (const Entry& entry : group) {
                if (entry.channel != channel || entry.kind >= std::size(kSpanKinds)) continue;
                highest = std::max<int>(highest, entry.kind);
            }
        }
        return highest < 0 ? 0 : kSpanKinds[highest];
    }
};

void add_slot(std::vector<PKB_TIMELINE_RSP::Span>& spans, utime time, uint32_t kind) {
    if (spans.empty() || spans.back().causes[0].kind != kind || time > spans.back().end) {
        spans.push_back({time, time + kSlot, {{kind, 0}}});
    } else if (time == spans.back().end) {
        spans.back().end += kSlot;
    } else {
        spans.back().start = std::min(spans.back().start, time);
    }
}

}  // namespace

PKB_LOGIN_RSP accepted_login() {
    PKB_LOGIN_RSP login{{}, 1, Bitmask256(1)};
    guid_gen(&login.passport);
    for (const int16_t right : kWithheldRights) login.rights.SetBit(right, 0);
    return login;
}

std::optional<PKB_SVR_INFO_RSP> server_info(PacketView block, const std::u16string& name) {
    if (block.size() < kMarkAt + kMarkSize) return std::nullopt;
    const auto model = std::ranges::find(kModels, text_at(block, kMarkAt, kMarkSize), &Model::mark);
    if (model == std::end(kModels)) return std::nullopt;
    PKB_SVR_INFO_RSP info;
    info.model = kModelCode;
    info.name = name;
    info.video_format = kVideoNtsc;
    for (uint32_t i = 0; i < model->cameras; ++i) {
        const std::u16string own = camera_name(block, i);
        info.cameras.push_back(
            {own.empty() ? platform::format(u"Camera%02d", i + 1) : own, 1, 0, 1});
    }
    for (uint32_t i = 1; i <= model->alarm_inputs; ++i) {
        info.alarm_inputs.push_back({platform::format(u"AlarmIn%02d", i)});
    }
    for (uint32_t i = 1; i <= model->alarm_outputs; ++i) {
        info.alarm_outputs.push_back({platform::format(u"AlarmOut%02d", i)});
    }
    for (uint16_t i = 0; i < kChannels; ++i) info.audio.push_back(i);
    return info;
}

bool is_whole_block(uint32_t block, size_t length) {
    return (block == kCameraBlock && length == kCameraBlockSize) ||
           (block == kPictureBlock && length == kPictureBlockSize);
}

std::optional<PKB_GET_CFG_RSP> camera_setup(PacketView cameras, PacketView pictures) {
    if (cameras.size() != kCameraBlockSize || pictures.size() != kPictureBlockSize)
        return std::nullopt;
    cfgSET_CAMERA record;
    record.items.resize(kChannels);
    for (uint32_t i = 0; i < kChannels; ++i) {
        cfgSET_CAM_INFO& camera = record.items[i];
        camera.bEnable = 1;
        if (const auto name = camera_name(cameras, i); !name.empty()) camera.szName = name;
        camera.btBrightness = pictures[kBrightnessAt + i];
        camera.btContrast = pictures[kContrastAt + i];
        camera.btHue = pictures[kHueAt + i];
        camera.btSaturation = kMiddleSaturation;
    }
    auto image = setup_image(kSetupCamera, &record);
    if (!image) return std::nullopt;
    return PKB_GET_CFG_RSP{kSetupCamera, std::move(*image)};
}

std::optional<PKB_TIMELINE_RSP> timeline(PacketView answer) {
    Fields reader = Fields::reader(answer);
    DatabaseAnswer head;
    reader(head);
    if (head.value) reader.unused(4);
    PKB_TIMELINE_RSP result;
    for (uint32_t channel = 0; channel < kChannels; ++channel)
        result.cameras.push_back({channel, {}});
    for (uint32_t i = 0; i < head.value; ++i) {
        PacketBytes record;
        reader.counted<int16_t>(record);
        const auto slot = read_body<Slot>(record);
        if (!slot) return std::nullopt;
        for (auto& [channel, spans] : result.cameras) {
            const uint32_t kind = slot->span_kind(channel);
            if (kind) add_slot(spans, from_mq_time(slot->time), kind);
        }
    }
    std::erase_if(result.cameras, [](const auto& camera) { return camera.spans.empty(); });
    for (auto& camera : result.cameras) --camera.spans.back().end;
    return result;
}

STREAMHDR picture_header(const PictureHead& picture, size_t length, strmdir direction) {
    constexpr int16_t kKey = 1, kDependent = 2;
    STREAMHDR header{};
    SetVidStrmHdr(&header, kCodec, resolution_code({picture.width, picture.height}), kYuyv,
                  picture.flags & PictureHead::kKeyFrame ? kKey : kDependent, kStrmBlock, direction,
                  from_mq_time(picture.time), length, length, 0);
    return header;
}

}  // namespace zn::mq
