#include "media/base/stream_header.h"

#include <cstring>
#include "media/records/frame_kinds.h"

namespace zn {
namespace {

constexpr int32_t kHeaderSize = sizeof(STREAMHDR);
constexpr int32_t kInfoSize = sizeof(STREAMFMT);
constexpr int32_t kHeadSize = sizeof(STREAMFTR);
constexpr int32_t kItemHeadSize = sizeof(STREAMFTRITEM);

void set_common(STREAMHDR* header, strmknd kind, const ZNGUID& codec, strmst state, utime time,
                int32_t capacity, int32_t data_length, int32_t features_length) {
    header->header_size = kHeaderSize;
    header->kind = kind;
    header->info_size = kInfoSize;
    header->codec = codec;
    header->state = state;
    header->zero = 0;
    header->time = time;
    header->capacity = capacity;
    header->data_length = data_length;
    header->features_length = features_length;
    header->watermark = 0;
}

int64_t features_start(const STREAMHDR* header) {
    return int64_t{kHeaderSize} + header->data_length;
}

// The item at `offset`; null unless it lies there whole, with its payload.
const STREAMFTRITEM* item_at(const STREAMHDR* header, int64_t offset) {
    if (!GetStrmFtr(header) || offset < features_start(header) + kHeadSize) return nullptr;
    const int64_t room = features_start(header) + header->features_length - offset;
    if (room < kItemHeadSize) return nullptr;
    const auto* item =
        reinterpret_cast<const STREAMFTRITEM*>(reinterpret_cast<const uint8_t*>(header) + offset);
    const bool fits = item->head_size == kItemHeadSize && item->length >= 0 &&
                      item->length <= room - kItemHeadSize;
    return fits ? item : nullptr;
}

}  // namespace

void SetVidStrmHdr(STREAMHDR* header, const ZNGUID& codec, uint16_t resolution,
                   uint16_t pixel_format, int16_t frame_kind, strmst state, strmdir direction,
                   utime time, int32_t capacity, int32_t data_length, int32_t features_length) {
    if (!header) return;
    set_common(header, kStrmVideo, codec, state, time, capacity, data_length, features_length);
    header->video = {resolution, pixel_format};
    header->frame_kind = frame_kind;
    header->direction = direction;
}

void SetVidStrmHdr(STREAMHDR* header, const ZNGUID& codec, VIDDATFMT format,
                   uint8_t stored_frame_kind, strmst state, strmdir direction, utime time,
                   int32_t capacity, int32_t data_length, int32_t features_length) {
    constexpr uint8_t kStoredKey = 2, kStoredDependent = 4, kStoredBetween = 8;
    const int16_t frame_kind = stored_frame_kind == kStoredKey         ? kStrmKeyFrame
                               : stored_frame_kind == kStoredDependent ? kStrmDependentFrame
                               : stored_frame_kind == kStoredBetween   ? kStrmBetweenFrame
                                                                       : kStrmNoKind;
    SetVidStrmHdr(header, codec, format.resolution, format.pixel_format, frame_kind, state,
                  direction, time, capacity, data_length, features_length);
}

void SetAudStrmHdr(STREAMHDR* header, const ZNGUID& codec, uint16_t sample_rate, uint8_t channels,
                   uint8_t bits, strmst state, utime time, int32_t capacity, int32_t data_length,
                   int32_t features_length) {
    if (!header) return;
    set_common(header, kStrmAudio, codec, state, time, capacity, data_length, features_length);
    header->audio = {sample_rate, channels, bits};
}

void SetAudStrmHdr(STREAMHDR* header, const ZNGUID& codec, AUDDATFMT format, strmst state,
                   strmdir direction, utime time, int32_t capacity, int32_t data_length,
                   int32_t features_length) {
    if (!header) return;
    SetAudStrmHdr(header, codec, format.sample_rate, format.channels, format.bits, state, time,
                  capacity, data_length, features_length);
    header->direction = direction;
}

uint8_t* GetStrmData(STREAMHDR* header, int32_t* length) {
    if (!header || header->data_length <= 0) return nullptr;
    if (length) *length = header->data_length;
    return reinterpret_cast<uint8_t*>(header) + kHeaderSize;
}

int AddStrmFtr(STREAMHDR* header, sfit type, const void* payload, int32_t length) {
    if (!header || !payload || length <= 0) return 0;
    uint8_t* const features = reinterpret_cast<uint8_t*>(header) + features_start(header);
    auto* const head = reinterpret_cast<STREAMFTR*>(features);
    if (header->features_length <= 0) {
        *head = {kHeadSize, 0};
        header->features_length = kHeadSize;
    }
    uint8_t* const end = features + header->features_length;
    *reinterpret_cast<STREAMFTRITEM*>(end) = {kItemHeadSize, length, type};
    std::memcpy(end + kItemHeadSize, payload, length);
    ++head->count;
    header->features_length += kItemHeadSize + length;
    return 1;
}

const STREAMFTR* GetStrmFtr(const STREAMHDR* header) {
    if (!header || header->data_length < 0 || header->features_length < kHeadSize) return nullptr;
    return reinterpret_cast<const STREAMFTR*>(reinterpret_cast<const uint8_t*>(header) +
                                              features_start(header));
}

int GetStrmFtrCnt(const STREAMHDR* header) {
    const STREAMFTR* const head = GetStrmFtr(header);
    return head ? head->count : 0;
}

int GetStrmFtrItemByIndex(const STREAMHDR* header, int index, const uint8_t** payload,
                          int32_t* length, sfit* type) {
    int32_t offset;
    if (index < 0 || index >= GetStrmFtrCnt(header) || !FirstStrmFtrItem(header, &offset)) return 0;
    for (; index > 0; --index) {
        if (!NextStrmFtrItem(header, &offset)) return 0;
    }
    return GetStrmFtrItem(header, offset, payload, length, type);
}

int FindStrmFtrItem(const STREAMHDR* header, sfit type) {
    int32_t offset;
    if (!FirstStrmFtrItem(header, &offset)) return 0;
    const int count = GetStrmFtrCnt(header);
    for (int i = 0; i < count; ++i) {
        const STREAMFTRITEM* const item = item_at(header, offset);
        if (!item) break;
        if (item->type == type) return i;
        offset += kItemHeadSize + item->length;
    }
    return -1;
}

int FirstStrmFtrItem(const STREAMHDR* header, int32_t* offset) {
    if (!offset || !GetStrmFtr(header)) return 0;
    *offset = static_cast<int32_t>(features_start(header) + kHeadSize);
    return 1;
}

int GetStrmFtrItem(const STREAMHDR* header, int32_t offset, const uint8_t** payload,
                   int32_t* length, sfit* type) {
    const STREAMFTRITEM* const item = item_at(header, offset);
    if (!item || !payload || !length || !type) return 0;
    *payload = reinterpret_cast<const uint8_t*>(item) + kItemHeadSize;
    *length = item->length;
    *type = static_cast<sfit>(item->type);
    return 1;
}

int NextStrmFtrItem(const STREAMHDR* header, int32_t* offset) {
    const STREAMFTRITEM* const item = offset ? item_at(header, *offset) : nullptr;
    if (!item) return 0;
    *offset += kItemHeadSize + item->length;
    return 1;
}

}  // namespace zn
