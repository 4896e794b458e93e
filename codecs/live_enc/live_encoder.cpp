// Encodes live video for consoles on the network: whole pictures, and what changed since.
#include <algorithm>
#include <array>
#include <chrono>
#include <cstring>
#include <new>
#include <numeric>
#include <vector>

#include "codecs/plugin/codec_plugin.h"
#include "codecs/plugin/live_block.h"
#include "media/records/codec_types.h"
#include "platform/imaging/planar_jpeg.h"

namespace zn {

const CodecIdentity kIdentity = {
    {0xD37BDD57, 0x2B8B, 0x441E, {0xB3, 0xED, 0x62, 0x4D, 0x68, 0x09, 0xFF, 0xA6}},
    kLiveFormat,
    u"live encoder",
    u"live codec encoder",
};

namespace {

using Clock = std::chrono::steady_clock;

// Whole pictures come often, because a console that is too slow skips blocks, and may miss a whole
// picture.
constexpr auto kWholePictureEvery = std::chrono::seconds(1);
constexpr int kLargestBlock = 400'000;

// One plane of a picture. `edge` is the number of its samples along the edge of a macroblock.
struct Plane {
    const uint8_t* samples;
    SIZE size;
    int edge;
};

std::array<Plane, 3> planes_of(const uint8_t* picture, SIZE size) {
    const int luma = size.cx * size.cy;
    const SIZE half = {size.cx / 2, size.cy / 2};
    return {{{picture, size, 16}, {picture + luma, half, 8}, {picture + luma * 5 / 4, half, 8}}};
}

constexpr int kCell = 4;  // samples along the edge of a cell

constexpr int cells(int size) { return (size + kCell - 1) / kCell; }

// By how much the sum of each cell has changed. Noise cancels out in these sums, a thing that moved
// does not.
std::vector<int> cell_changes(const Plane& now, const Plane& before) {
    const int width = now.size.cx, columns = cells(width);
    std::vector<int> changes(columns * cells(now.size.cy));
    // How much each column of samples has changed within one row of cells.
    std::vector<int16_t> sums(columns * kCell);
    for (int row = 0; row < cells(now.size.cy); ++row) {
        std::ranges::fill(sums, 0);
        for (int y = row * kCell; y < std::min((row + 1) * kCell, now.size.cy); ++y) {
            const uint8_t *a = now.samples + y * width, *b = before.samples + y * width;
            for (int x = 0; x < width; ++x) sums[x] = static_cast<int16_t>(sums[x] + a[x] - b[x]);
        }
        for (int i = 0; i < columns; ++i)
            changes[row * columns + i] =
                std::abs(std::accumulate(&sums[i * kCell], &sums[i * kCell] + kCell, 0));
    }
    return changes;
}

// A cell that has changed by more than this shows more than noise. The median measures the noise,
// because most cells show nothing else; noise exceeds six times the median in one cell of 20,000.
// The upper bound is for a change of the whole scene, which raises the median, too.
int noise_limit(std::vector<int> changes) {
    constexpr int kLeast = 5 * kCell * kCell, kMost = 14 * kCell * kCell;
    const auto median = changes.begin() + changes.size() / 2;
    std::ranges::nth_element(changes, median);
    return std::clamp(6 * *median, kLeast, kMost);
}

// Marks the macroblocks in which a cell has changed by more than noise. `changed` has a flag for
// each macroblock, row by row.
void mark_changes(const Plane& now, const Plane& before, int columns, std::vector<bool>& changed) {
    const std::vector<int> changes = cell_changes(now, before);
    const int limit = noise_limit(changes), across = cells(now.size.cx),
              per_block = now.edge / kCell;
    for (int i = 0; i < static_cast<int>(changes.size()); ++i)
        if (changes[i] > limit)
            changed[i / across / per_block * columns + i % across / per_block] = true;
}

// Appends a macroblock. A macroblock that ends outside the picture repeats the picture's last row
// and column.
void append(const Plane& from, MacroblockEntry place, std::vector<uint8_t>& strip) {
    for (int i = 0; i < from.edge; ++i) {
        const int y = std::min(place.row * from.edge + i, from.size.cy - 1);
        for (int j = 0; j < from.edge; ++j) {
            const int x = std::min(place.column * from.edge + j, from.size.cx - 1);
            strip.push_back(from.samples[y * from.size.cx + x]);
        }
    }
}

class LiveEncoder : public EncoderPlugin {
 public:
    LiveEncoder() { SetDefVal(kQuality, 80); }

    int Create(uint16_t resolution) override {
        if (!EncoderPlugin::Create(resolution)) return 0;
        if (width() > 0) return 1;
        Destroy();
        return 0;
    }
    int Destroy() override {
        whole_.clear();
        return EncoderPlugin::Destroy();
    }

    // The source is planar 4:2:0 in the order Y, V, U.
    int Encode(const uint8_t* source, uint8_t* out, int key) override {
        if (!source || !out || !width()) return -1;
        try {
            return encode_picture(source, out, key);
        } catch (const std::bad_alloc&) {
            return -1;
        }
    }

 private:
    int encode_picture(const uint8_t* source, uint8_t* out, bool key) {
        const Clock::time_point now = Clock::now();
        if (!key && !whole_.empty() && now - whole_time_ < kWholePictureEvery) {
            const std::vector<MacroblockEntry> changes = find_changes(source);
            const int all = macroblocks(width()) * macroblocks(height());
            if (changes.size() <= size_t(all / 2)) return encode_changes(source, changes, out);
        }
        const int length = encode(BlockHeader::kWhole, {}, source, {width(), height()}, out);
        if (length > 0) {
            whole_.assign(source, source + width() * height() * 3 / 2);
            whole_time_ = now;
        }
        return length;
    }

    // The macroblocks that have changed since the last whole picture. Returns at least one, because
    // consoles ignore a block without macroblocks, and would go on showing earlier changes.
    std::vector<MacroblockEntry> find_changes(const uint8_t* source) const {
        const auto now = planes_of(source, {width(), height()});
        const auto before = planes_of(whole_.data(), {width(), height()});
        const int columns = macroblocks(width()), rows = macroblocks(height());
        std::vector<bool> changed(columns * rows);
        for (size_t i = 0; i < now.size(); ++i) mark_changes(now[i], before[i], columns, changed);
        std::vector<MacroblockEntry> changes;
        for (uint16_t row = 0; row < rows; ++row)
            for (uint16_t column = 0; column < columns; ++column)
                if (changed[row * columns + column]) changes.push_back({column, row});
        if (changes.empty()) changes.push_back({0, 0});
        return changes;
    }

    int encode_changes(const uint8_t* source, const std::vector<MacroblockEntry>& changes,
                       uint8_t* out) {
        std::vector<uint8_t> strip;
        strip.reserve(changes.size() * 16 * 16 * 3 / 2);
        for (const Plane& plane : planes_of(source, {width(), height()}))
            for (const MacroblockEntry& place : changes) append(plane, place, strip);
        return encode(BlockHeader::kChanges, changes, strip.data(),
                      {16, 16 * static_cast<int>(changes.size())}, out);
    }

    // A picture that does not fit is encoded again more coarsely.
    int encode(BlockHeader::FrameType type, const std::vector<MacroblockEntry>& entries,
               const uint8_t* picture, SIZE size, uint8_t* out) {
        const BlockHeader header = {
            .header_length = sizeof header,
            .variant = BlockHeader::kVariant,
            .version = BlockHeader::kVersion,
            .frame_type = type,
            .width = static_cast<int16_t>(width()),
            .height = static_cast<int16_t>(height()),
            .reserved = 0,
            .macroblock_count = static_cast<int32_t>(entries.size()),
        };
        const int front = static_cast<int>(sizeof header + entries.size() * sizeof entries[0]);
        const int room = std::min(width() * height() * 3 / 2 - 16, kLargestBlock) - 1 - front;
        int quality = 0;
        GetVal(kQuality, quality);
        for (quality = std::clamp(quality, 1, 100); quality; quality /= 2) {
            const int length =
                platform::compress_picture(picture, size, quality, out + front, room);
            if (!length) continue;
            std::memcpy(out, &header, sizeof header);
            if (!entries.empty())
                std::memcpy(out + sizeof header, entries.data(), front - sizeof header);
            frame_type_ = static_cast<int16_t>(type);
            return front + length;
        }
        return -1;
    }

    Clock::time_point whole_time_;
    std::vector<uint8_t> whole_;  // the source of the last whole picture
};

}  // namespace

std::unique_ptr<Codec> make_codec() { return std::make_unique<LiveEncoder>(); }

}  // namespace zn
