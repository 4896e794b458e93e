#include "server/engine/streams/block.h"

#include "media/base/stream_header.h"
#include "media/core/remote/remote_source.h"
#include "services/packets/packet.h"
#include "store/recdb/frame.h"

namespace zn {
namespace {

void append(std::vector<uint8_t>& bytes, const void* data, size_t size) {
    const uint8_t* const begin = static_cast<const uint8_t*>(data);
    bytes.insert(bytes.end(), begin, begin + size);
}

}  // namespace

size_t block_size(const STREAMHDR& block) {
    return sizeof block + block.data_length + block.features_length;
}

void append_stream_packet(std::vector<uint8_t>& packets, int camera, const STREAMHDR& block) {
    const PK_HDR packet =
        packet_header(kMediaStreamData, sizeof camera + block_size(block), kResultOk, kMediaMagic);
    STREAMHDR header = block;
    header.capacity = header.data_length;
    append(packets, &packet, sizeof packet);
    append(packets, &camera, sizeof camera);
    append(packets, &header, sizeof header);
    append(packets, &block + 1, block_size(block) - sizeof block);
}

STREAMHDR* Block::Fill(std::span<const uint8_t> data) {
    bytes_.assign(sizeof(STREAMHDR), 0);
    bytes_.insert(bytes_.end(), data.begin(), data.end());
    return own_header();
}

Block Block::Marker(strmst state, strmdir direction) {
    constexpr uint8_t kNoPicture[] = {0xFF, 0xFF, 0xFF, 0xFF};
    Block marker;
    SetVidStrmHdr(marker.Fill(kNoPicture), ZNGUID{}, 0, 0, 0, state, direction, 0,
                  sizeof kNoPicture, sizeof kNoPicture, 0);
    return marker;
}

Block Block::EndMarker(strmdir direction) { return Marker(kStrmLast, direction); }

Block Block::BackupEndMarker(bool whole, std::span<const LostRecordings> lost) {
    constexpr int32_t kLost = 1;
    Block marker = EndMarker(kStrmForward).WithRecordType(0);
    if (!whole) marker.AddFeature(kFtrVideoLoss, &kLost, sizeof kLost);
    for (const LostRecordings& kind : lost) marker.AddFeature(kFtrNextTime, &kind, sizeof kind);
    return marker;
}

Block Block::RangeMarker(strmdir direction) { return Marker(kStrmNoFrame, direction); }

Block Block::NextDataMarker(strmdir direction, utime data_goes_on) {
    Block marker = RangeMarker(direction);
    marker.AddFeature(kFtrNextTime, &data_goes_on, sizeof data_goes_on);
    return marker;
}

void Block::SetPicture(const tagZNBFRAME& frame) {
    const auto length = static_cast<int32_t>(frame.length);
    STREAMHDR* const header = Fill({frame.data, frame.length});
    SetVidStrmHdr(header, frame.codec, frame.video, frame.kind, kStrmBlock, kStrmForward,
                  frame.time, length, length, 0);
    header->watermark = static_cast<int32_t>(frame.word);
}

void Block::SetSound(utime time, const ZNGUID& codec, AUDDATFMT format,
                     std::span<const uint8_t> data) {
    const auto length = static_cast<int32_t>(data.size());
    SetAudStrmHdr(Fill(data), codec, format, kStrmBlock, kStrmForward, time, length, length, 0);
}

Block& Block::As(strmst state, strmdir direction) {
    own_header()->state = state;
    own_header()->direction = direction;
    return *this;
}

Block& Block::WithRecordType(uint32_t type) {
    own_header()->features_length = 0;
    AddFeature(kFtrRecordType, &type, sizeof type);
    return *this;
}

void Block::AddFeature(sfit type, const void* payload, int32_t length) {
    bytes_.resize(block_size(header()) + sizeof(STREAMFTR) + sizeof(STREAMFTRITEM) + length);
    AddStrmFtr(own_header(), type, payload, length);
}

}  // namespace zn
