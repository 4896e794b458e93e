#include "programs/setup/events/motion_rules.h"

#include <algorithm>

#include "common/time/utime.h"
#include "gui/controls/cameras/motion_zones.h"

namespace zn {
namespace {

// Copies nSchdType, too, because the recorder sees by it whether an area is in the schedule at all.
// With the times alone, an area that the source does not use would stay in force in the target.
void copy_hours(const cfgSET_MD_ZONE_ITEM& from, cfgSET_MD_ZONE_ITEM& to) {
    to.uZoneType = from.uZoneType;
    to.utStartTime = from.utStartTime;
    to.utEndTime = from.utEndTime;
    to.nSchdType = from.nSchdType;
}
void copy_hours(const cfgSET_ZONE_ITEM&, cfgSET_ZONE_ITEM&) {}  // objects have none

// Copies how fine the grid is, unless it is too coarse for the target's marks. They would be lost,
// and without marks the target camera would no longer record motion.
template <class Zone>
void copy_grid(const Zone& from, Zone& to) {
    const int old = to.uBlockCnt, side = from.uBlockCnt;
    BlockRows blocks;
    std::ranges::copy(to.uMdSet, blocks.begin());
    const BlockRows scaled = scaled_blocks(blocks, old, side);
    if (scaled_blocks(scaled, side, old) != scaled_blocks(blocks, old, old)) return;
    std::ranges::copy(scaled, to.uMdSet);
    to.uBlockCnt = from.uBlockCnt;
}

template <class Item>
void copy(const Item& from, Item& to, WhatToCopy what) {
    for (int i = 0; i < std::min(from.zones.size(), to.zones.size()); ++i) {
        const auto& source = from.zones[i];
        auto& target = to.zones[i];
        if (what.hours) copy_hours(source, target);
        if (what.sensitivity) target.uLevel = source.uLevel;
        if (what.grid && target.uBlockCnt != source.uBlockCnt) copy_grid(source, target);
    }
    if (what.before) to.uPreRecTime = from.uPreRecTime;
    if (what.after) to.uPostRecTime = from.uPostRecTime;
}

}  // namespace

AreaOfDay area_in_force(const cfgSET_MD_ITEM& camera, const cfgSET_HOLIDAY& holidays, utime now) {
    const SYSTEMTIME local = utime_to_localstm(now);
    const int day =
        schedule_day(local, is_holiday(holidays, local.wYear, local.wMonth, local.wDay));
    const int64_t time = local.wHour * kHour + local.wMinute * kMinute + local.wSecond * kSecond;
    const cfgSET_MD_ZONE_ITEM* const zone = scheduled_zone(camera, day, time);
    return {day, zone ? static_cast<int>(zone - camera.zones.begin()) % kMotionAreas : 0};
}

BlockRows scaled_blocks(const BlockRows& blocks, int side, int new_side) {
    BlockRows scaled{};
    constexpr int kMost = std::tuple_size_v<BlockRows>;
    side = std::clamp(side, 1, kMost), new_side = std::clamp(new_side, 1, kMost);
    MotionZones grid;
    grid.SetBlockCount(0, side, 0, 0);
    grid.SetBlock(0, blocks.data(), side);
    grid.SetBlockCount(0, new_side, 0, 0);
    grid.GetBlock(0, scaled.data(), new_side);
    return scaled;
}

void copy_settings(const cfgSET_MD_ITEM& from, cfgSET_MD_ITEM& to, WhatToCopy what) {
    copy(from, to, what);
}
void copy_settings(const cfgSET_OBJWCH_ITEM& from, cfgSET_OBJWCH_ITEM& to, WhatToCopy what) {
    copy(from, to, what);
}

}  // namespace zn
