#include "media/image/motion/motion_detection.h"

#include <algorithm>
#include <cstdlib>
#include <new>

#include "media/base/video_formats.h"

namespace zn {
namespace {

constexpr int kCell = 4;

// A cell moves when its luma sum changes by more than this; for the sensitivities 100 to 0.
constexpr int kThresholds[] = {
    4,    11,   18,   24,   32,   39,   46,   54,   63,   71,   80,   90,   100,  110,  120,
    131,  142,  153,  164,  175,  187,  199,  211,  223,  235,  247,  260,  273,  286,  299,
    312,  325,  339,  352,  366,  380,  394,  409,  423,  438,  452,  467,  483,  498,  513,
    529,  545,  561,  577,  594,  610,  627,  644,  661,  679,  696,  714,  732,  750,  769,
    788,  807,  826,  845,  865,  885,  905,  925,  946,  967,  988,  1010, 1032, 1054, 1076,
    1098, 1121, 1145, 1168, 1192, 1217, 1242, 1268, 1296, 1323, 1351, 1380, 1411, 1442, 1473,
    1507, 1541, 1577, 1613, 1651, 1691, 1733, 1778, 1825, 1874, 1875,
};
static_assert(std::size(kThresholds) == 101);

int threshold_of(int sensitivity) { return sensitivity > 100 ? 0 : kThresholds[100 - sensitivity]; }

// Bytes from one luma sample to the next; 0 for a format that has none.
int luma_step(uint16_t pixel_format) {
    return pixel_format == kYuyv                                         ? 2
           : pixel_format == kCapturedYvu || pixel_format == kDecodedYvu ? 1
                                                                         : 0;
}

template <int kStep>
void sum_cells(const uint8_t* frame, int width, int cell_rows, uint16_t* __restrict sums) {
    const int stride = kStep * width, columns = width / kCell;
    for (int row = 0; row < cell_rows; ++row, frame += kCell * stride, sums += columns) {
        for (int column = 0; column < columns; ++column) {
            int sum = 0;
            for (int y = 0; y < kCell; ++y) {
                for (int x = 0; x < kCell; ++x)
                    sum += frame[y * stride + (column * kCell + x) * kStep];
            }
            sums[column] = static_cast<uint16_t>(sum);
        }
    }
}

MotionDetector::Zone* find_zone(HMOTDET detector, int number) {
    if (!detector) return nullptr;
    const auto found = detector->zones.find(number);
    return found == detector->zones.end() ? nullptr : &found->second;
}

}  // namespace

void MotionDetector::Zone::set_grid(const uint8_t* const* map, int new_columns, int new_rows) {
    columns = std::clamp(new_columns, 1, 255);
    rows = std::clamp(new_rows, 1, 255);
    watched.clear();
    for (int row = 0; row < rows; ++row)
        watched.insert(watched.end(), map[row], map[row] + columns);
    detected.assign(watched.size(), 0);
    difference.assign(watched.size(), 0);
    blocks_size = {};
}

int MotionDetector::Zone::index_of(int row, int column) const {
    const bool inside = row >= 0 && row < rows && column >= 0 && column < columns;
    return inside ? row * columns + column : -1;
}

// Blocks end at the nearest border of cells, so their sizes may differ by one cell.
void MotionDetector::make_blocks(Zone& zone) const {
    const auto across = static_cast<float>(static_cast<double>(frame_.cx) / zone.columns / kCell);
    const auto down = static_cast<float>(static_cast<double>(frame_.cy) / zone.rows / kCell);
    const auto border = [](double position, int last) {
        return std::min(static_cast<int>(position + 0.5), last);
    };
    const int columns = frame_.cx / kCell, rows = frame_.cy / kCell;
    zone.blocks.clear();
    float y = 0;
    for (int row = 0; row < zone.rows; ++row, y += down) {
        float x = 0;
        for (int column = 0; column < zone.columns; ++column, x += across) {
            zone.blocks.push_back({border(x, columns), border(y, rows),
                                   border(double{x} + across, columns),
                                   border(double{y} + down, rows)});
        }
    }
    zone.blocks_size = frame_;
}

bool MotionDetector::find_motion(Zone& zone) const {
    const int threshold = threshold_of(zone.sensitivity), columns = frame_.cx / kCell;
    bool found = false;
    for (size_t i = 0; i < zone.blocks.size(); ++i) {
        if (!zone.watched[i]) continue;
        const Zone::Cells& block = zone.blocks[i];
        int moving = 0, total = 0;
        for (int y = block.y0; y < block.y1; ++y) {
            for (int cell = y * columns + block.x0; cell < y * columns + block.x1; ++cell) {
                const int difference = std::abs(reference_[cell] - cells_[cell]);
                moving += difference > threshold;
                total += difference;
            }
        }
        if (!moving) continue;
        zone.detected[i] = static_cast<uint8_t>(std::min(moving, 255));
        zone.difference[i] = total;
        found = true;
    }
    return found;
}

int MotionDetector::detect(const uint8_t* frame, VIDDATFMT format) {
    const SIZE size = frame_size(format.resolution);
    const int step = luma_step(format.pixel_format);
    if (!frame || !size.cx || !step) return 0;
    if (size != frame_) reset();
    frame_ = size;

    const int cell_rows = size.cy / kCell;
    cells_.resize(static_cast<size_t>(size.cx / kCell) * cell_rows);
    (step == 1 ? sum_cells<1> : sum_cells<2>)(frame, size.cx, cell_rows, cells_.data());

    bool found = false;
    for (auto& [number, zone] : zones) {
        std::fill(zone.detected.begin(), zone.detected.end(), 0);
        std::fill(zone.difference.begin(), zone.difference.end(), 0);
        if (!has_reference_ || !zone.is_on()) continue;
        if (zone.blocks_size != size) make_blocks(zone);
        found |= find_motion(zone);
    }
    reference_.swap(cells_);
    has_reference_ = true;
    return found;
}

HMOTDET CreateMotDet() { return new (std::nothrow) MotionDetector; }

void DestroyMotDet(HMOTDET detector) { delete detector; }

void ResetMotDet(HMOTDET detector) {
    if (detector) detector->reset();
}

void SetMotDetZone(HMOTDET detector, int zone, int on) {
    if (!detector) return;
    if (on)
        detector->zones[zone];
    else
        detector->zones.erase(zone);
}

int IsMotDetZone(HMOTDET detector, int zone) { return find_zone(detector, zone) != nullptr; }

int GetMotDetZoneCount(HMOTDET detector) {
    return detector ? static_cast<int>(detector->zones.size()) : 0;
}

void SetMotDetBlk(HMOTDET detector, int zone, const uint8_t* const* map, int columns, int rows) {
    MotionDetector::Zone* const found = find_zone(detector, zone);
    if (!found || !map) return;
    found->set_grid(map, columns, rows);
    detector->reset();
}

int GetMotDetBlkCount(HMOTDET detector, int zone, int& columns, int& rows) {
    const MotionDetector::Zone* const found = find_zone(detector, zone);
    if (!found) return 0;
    columns = found->columns;
    rows = found->rows;
    return 1;
}

void SetMotDetSens(HMOTDET detector, int zone, int sensitivity) {
    MotionDetector::Zone* const found = find_zone(detector, zone);
    if (!found) return;
    if (!found->sensitivity && sensitivity) detector->reset();
    found->sensitivity = static_cast<uint16_t>(sensitivity);
}

int MotDet(HMOTDET detector, const uint8_t* frame, VIDDATFMT format) {
    return detector ? detector->detect(frame, format) : 0;
}

int GetMotDet(HMOTDET detector, int zone, int row, int column) {
    const MotionDetector::Zone* const found = find_zone(detector, zone);
    const int block = found ? found->index_of(row, column) : -1;
    return block < 0 ? 0 : found->detected[block];
}

int GetMotDet(HMOTDET detector, int zone, uint8_t* const* out) {
    const MotionDetector::Zone* const found = find_zone(detector, zone);
    if (!found || !out) return 0;
    for (int row = 0; row < found->rows; ++row)
        std::copy_n(found->detected.begin() + row * found->columns, found->columns, out[row]);
    return 1;
}

int GetMotDetDiffVal(HMOTDET detector, int zone, int row, int column) {
    const MotionDetector::Zone* const found = find_zone(detector, zone);
    const int block = found ? found->index_of(row, column) : -1;
    return block < 0 ? -1 : found->difference[block];
}

}  // namespace zn
