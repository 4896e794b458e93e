#include "gui/controls/cameras/motion_zones.h"

#include <algorithm>
#include <tuple>

namespace zn {
namespace {

constexpr int kMaskBits = 64;
// Limits the memory that a grid takes, because its size may come from a file or a recorder.
constexpr int kMostBlocks = 4096;

}  // namespace

bool MotionZones::Zone::has(Mark mark, int column, int row) const {
    return !blocks.empty() && column < columns && row < rows &&
           blocks[row * columns + column] & mark;
}

bool MotionZones::Zone::has_all(Mark mark, const RECT& blocks) const {
    for (int row = blocks.top; row < blocks.bottom; ++row) {
        for (int column = blocks.left; column < blocks.right; ++column) {
            if (!has(mark, column, row)) return false;
        }
    }
    return true;
}

int MotionZones::SetZoneCount(int count) {
    if (count <= 0) return 0;
    zones_.assign(count, {});
    return on_change(), 1;
}

int MotionZones::SetCurZone(int zone) {
    if (!has(zone)) return 0;
    current_ = zone;
    return on_change(), 1;
}

int MotionZones::SetZoneSens(int zone, int value) {
    return has(zone) && (zones_[zone].sensitivity = value, true);
}

int MotionZones::SetZoneParam(int zone, int value) {
    return has(zone) && (zones_[zone].parameter = value, true);
}

int MotionZones::GetBlockCount(int zone, int columns) const {
    return !has(zone) ? 0 : columns ? zones_[zone].columns : zones_[zone].rows;
}

bool MotionZones::carries_over(const Zone& old, const Zone& next, int column, int row) {
    if (old.columns < next.columns) {
        const int across = next.columns / old.columns, down = next.rows / old.rows;
        return next.columns % old.columns == 0 && down > 0 &&
               old.has(kSet, column / across, row / down);
    }
    if (old.columns % next.columns != 0 || old.rows < next.rows) return false;
    const int across = old.columns / next.columns, down = old.rows / next.rows;
    for (int i = 0; i < across * down; ++i) {
        if (!old.has(kSet, column * across + i % across, row * down + i / across)) return false;
    }
    return true;
}

void MotionZones::SetBlockCount(int zone, int columns, int rows, int last_width, int last_height) {
    if (!has(zone)) return;
    const Zone& old = zones_[zone];
    Zone next{std::clamp(columns, 1, kMostBlocks),
              std::clamp(rows, 1, kMostBlocks),
              std::max(last_width, 0),
              std::max(last_height, 0),
              old.sensitivity,
              old.parameter,
              {}};
    const auto shape = [](const Zone& z) {
        return std::tie(z.columns, z.rows, z.last_width, z.last_height);
    };
    if (shape(next) == shape(old) && !old.blocks.empty()) return;
    for (int i = 0; i < next.columns * next.rows; ++i)
        next.blocks.push_back(carries_over(old, next, i % next.columns, i / next.columns) ? kSet
                                                                                          : 0);
    zones_[zone] = std::move(next);
    on_change();
}

template <class IsOn>
void MotionZones::mark(int zone, Mark mark, const RECT& blocks, IsOn is_on) {
    if (!has(zone) || zones_[zone].blocks.empty()) return;
    Zone& target = zones_[zone];
    for (int row = blocks.top; row < std::min(blocks.bottom, target.rows); ++row) {
        for (int column = blocks.left; column < std::min(blocks.right, target.columns); ++column) {
            uint8_t& block = target.blocks[row * target.columns + column];
            block = is_on(column, row) ? block | mark : block & ~mark;
        }
    }
    if (zone == current_) on_change();
}

void MotionZones::fill(int zone, const RECT& blocks, bool set) {
    mark(zone, kSet, blocks, [&](int, int) { return set; });
}

void MotionZones::put(int zone, Mark which, const uint8_t* const* grid, int columns, int rows) {
    if (!grid) return;
    mark(zone, which, {0, 0, columns, rows},
         [&](int column, int row) { return grid[row][column]; });
}

void MotionZones::put(int zone, Mark which, const uint64_t* masks, int n) {
    if (!masks) return;
    mark(zone, which, {0, 0, n, n},
         [&](int column, int row) { return column < kMaskBits && masks[row] >> column & 1; });
}

void MotionZones::get(int zone, Mark which, uint8_t* const* grid, int columns, int rows) const {
    if (!has(zone) || !grid) return;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column)
            grid[row][column] = zones_[zone].has(which, column, row);
    }
}

void MotionZones::get(int zone, Mark which, uint64_t* masks, int n) const {
    if (!has(zone) || !masks) return;
    for (int row = 0; row < n; ++row) {
        masks[row] = 0;
        for (int column = 0; column < std::min(n, kMaskBits); ++column)
            masks[row] |= uint64_t{zones_[zone].has(which, column, row)} << column;
    }
}

}  // namespace zn
