// A picture, a piece of sound or a marker on its way to a console: a STREAMHDR with what follows
// it, in memory of its own.
#pragma once

#include <span>
#include <vector>

#include "common/types.h"
#include "media/records/lost_recordings.h"
#include "media/records/stream_header.h"

namespace zn {

struct tagZNBFRAME;

// Bytes of header, data and features.
size_t block_size(const STREAMHDR& block);
// Adds the packet that carries a block over a media connection.
void append_stream_packet(std::vector<uint8_t>& packets, int camera, const STREAMHDR& block);

class Block {
 public:
    // Nothing more will come for the request.
    static Block EndMarker(strmdir direction);
    // The end marker of a backup. It carries a record type, as the backup's pictures do, and
    // `lost`. When the backup is not `whole`, it also carries kFtrVideoLoss, which means here that
    // some recordings were not read.
    static Block BackupEndMarker(bool whole, std::span<const LostRecordings> lost);
    // Nothing more lies in the range.
    static Block RangeMarker(strmdir direction);
    static Block NextDataMarker(strmdir direction, utime data_goes_on);

    // Both set the state kStrmBlock and the direction kStrmForward. As() changes them.
    void SetPicture(const tagZNBFRAME& frame);
    void SetSound(utime time, const ZNGUID& codec, AUDDATFMT format, std::span<const uint8_t> data);
    void Clear() { bytes_.clear(); }
    bool empty() const { return bytes_.empty(); }

    Block& As(strmst state, strmdir direction);
    Block& WithRecordType(uint32_t type);

    const STREAMHDR& header() const { return *reinterpret_cast<const STREAMHDR*>(bytes_.data()); }

 private:
    static Block Marker(strmst state, strmdir direction);
    STREAMHDR* Fill(std::span<const uint8_t> data);
    STREAMHDR* own_header() { return reinterpret_cast<STREAMHDR*>(bytes_.data()); }
    void AddFeature(sfit type, const void* payload, int32_t length);

    std::vector<uint8_t> bytes_;
};

}  // namespace zn
