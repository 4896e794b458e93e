// Decodes what live.enc has encoded: the live video that consoles receive over the network.
#include <algorithm>
#include <cstring>
#include <new>
#include <vector>

#include "codecs/plugin/codec_plugin.h"
#include "codecs/plugin/live_block.h"
#include "media/base/video_formats.h"
#include "media/records/codec_types.h"
#include "platform/imaging/planar_jpeg.h"

namespace zn {

const CodecIdentity kIdentity = {
    {0x11824330, 0x9CD6, 0x4841, {0x8A, 0x02, 0x18, 0x36, 0x53, 0x18, 0x0C, 0x62}},
    kLiveFormat,
    u"enginew1 decoder",
    u"enginew1 codec decoder",
};

namespace {

// A block that read() has filled, after checking that the data hold as many macroblock entries as
// the header says.
struct Block {
    BlockHeader header;
    std::vector<MacroblockEntry> macroblocks;
    const uint8_t* picture;
    int picture_length;
};

bool valid(const BlockHeader& header) {
    // No recorder sends larger pictures. The bound keeps a few bytes from claiming gigabytes.
    constexpr SIZE kLargest = {768, 576};
    return header.header_length == sizeof header && header.variant == BlockHeader::kVariant &&
           header.version == BlockHeader::kVersion && header.frame_type >= BlockHeader::kWhole &&
           header.frame_type <= BlockHeader::kNoChange && header.width > 0 &&
           header.width <= kLargest.cx && header.height > 0 && header.height <= kLargest.cy &&
           header.macroblock_count >= 0 &&
           header.macroblock_count <= macroblocks(header.width) * macroblocks(header.height);
}

bool read(const uint8_t* data, int length, Block& block) {
    constexpr int kHeader = sizeof(BlockHeader);
    if (!data || length < kHeader) return false;
    std::memcpy(&block.header, data, kHeader);
    if (!valid(block.header)) return false;
    const int entries = block.header.macroblock_count * int{sizeof(MacroblockEntry)};
    if (length - kHeader < entries) return false;
    block.macroblocks.resize(block.header.macroblock_count);
    if (entries) std::memcpy(block.macroblocks.data(), data + kHeader, entries);
    block.picture = data + kHeader + entries;
    block.picture_length = length - kHeader - entries;
    return true;
}

class ImageCodecDecoder : public DecoderPlugin {
 public:
    ImageCodecDecoder() { SetDefVal(kPixelFormat, kDecodedYvu); }

    int Create() override {
        frame_type_ = 0;
        return DecoderPlugin::Create();
    }
    int Destroy() override {
        size_ = {};
        picture_ = {};
        whole_ = {};
        return DecoderPlugin::Destroy();
    }

    // Returns 1 also when the picture in the block is damaged, and then gives an earlier one, at
    // first a black one, so that live video goes on. A block tells how many pixels a picture has,
    // but not the shape in which it is to be shown. So `resolution` keeps the shape that the stream
    // header gave it.
    int Decode(const uint8_t* data, int32_t length, uint16_t* resolution,
               uint8_t** picture) override {
        try {
            Block block;
            if (!read(data, length, block)) return 0;
            show(block);
        } catch (const std::bad_alloc&) {
            Destroy();
            return 0;
        }
        if (resolution) *resolution = resolution_code(size_) | (*resolution & kShapeBits);
        if (picture) *picture = picture_.data();
        return 1;
    }

    // Gives no size, because callers know it from the resolution.
    uint8_t* GetOutput(int32_t*) override { return picture_.empty() ? nullptr : picture_.data(); }

 private:
    void show(const Block& block) {
        const SIZE size = {block.header.width, block.header.height};
        if (size != size_) begin(size);
        frame_type_ = static_cast<int16_t>(block.header.frame_type);
        if (frame_type_ == BlockHeader::kWhole) show_whole(block);
        if (frame_type_ == BlockHeader::kChanges) show_changes(block);
    }

    // Begins with a black picture of that size.
    void begin(SIZE size) {
        picture_.assign(size.cx * size.cy * 3 / 2, 128);
        std::fill_n(picture_.begin(), size.cx * size.cy, 0);
        whole_ = picture_;
        size_ = size;
    }

    void show_whole(const Block& block) {
        if (platform::decompress_picture(block.picture, block.picture_length, picture_.data(),
                                         size_))
            whole_ = picture_;
        else
            picture_ = whole_;  // a part of the damaged picture may stand in it
    }

    void show_changes(const Block& block) {
        const int count = static_cast<int>(block.macroblocks.size());
        std::vector<uint8_t> strip(count * 16 * 16 * 3 / 2);
        if (!platform::decompress_picture(block.picture, block.picture_length, strip.data(),
                                          {16, 16 * count}))
            return;
        picture_ = whole_;
        const uint8_t* from = strip.data();
        uint8_t* plane = picture_.data();
        for (const int edge : {16, 8, 8}) {
            const SIZE size = {size_.cx * edge / 16, size_.cy * edge / 16};
            for (const MacroblockEntry& entry : block.macroblocks) {
                paste(from, edge, plane, size, entry);
                from += edge * edge;
            }
            plane += size.cx * size.cy;
        }
    }

    // Leaves out what lies outside the picture.
    static void paste(const uint8_t* from, int edge, uint8_t* plane, SIZE size,
                      MacroblockEntry entry) {
        const int x = edge * entry.column, y = edge * entry.row;
        const int columns = std::min(edge, size.cx - x), rows = std::min(edge, size.cy - y);
        if (columns <= 0) return;
        for (int i = 0; i < rows; ++i)
            std::memcpy(plane + (y + i) * size.cx + x, from + i * edge, columns);
    }

    SIZE size_{};
    std::vector<uint8_t> picture_;
    std::vector<uint8_t> whole_;  // the last whole picture, onto which changes are pasted
};

}  // namespace

std::unique_ptr<Codec> make_codec() { return std::make_unique<ImageCodecDecoder>(); }

}  // namespace zn
