// The blocks of live video for consoles on the network:
//
//     0        20              20 + 4n
//     +--------+---------------+---------------------------+
//     | header | n entries     | a picture, as JPEG        |
//     +--------+---------------+---------------------------+
//
// The JPEG shows the whole picture, or only the macroblocks that differ from the last whole
// picture, one below the other; then the entries say where each belongs. So a console may skip
// changes and is right again with the next block; a console that skips a whole picture is right
// again with the next whole one. A block of the type kNoChange, which our encoder never makes,
// leaves the shown picture as it is.
#pragma once

#include <cstdint>

namespace zn {

#pragma pack(push, 1)
struct BlockHeader {
    static constexpr uint16_t kVariant = 0x1001, kVersion = 1;
    enum FrameType : uint16_t { kWhole = 1, kChanges = 2, kNoChange = 3 };

    uint32_t header_length;  // always 20
    uint16_t variant;
    uint16_t version;
    uint16_t frame_type;
    int16_t width, height;
    uint16_t reserved;
    int32_t macroblock_count;
};
static_assert(sizeof(BlockHeader) == 20);

// A place in the picture, counted in macroblocks.
struct MacroblockEntry {
    uint16_t column, row;
};
static_assert(sizeof(MacroblockEntry) == 4);
#pragma pack(pop)

// Counts the macroblocks along a side, including one that the edge of the picture cuts.
constexpr int macroblocks(int size) { return (size + 15) / 16; }

}  // namespace zn
