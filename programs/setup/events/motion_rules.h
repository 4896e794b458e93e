// The calculations of the motion page. Needs no window.
#pragma once

#include "app/panels/settings/mot_schd_set_panel.h"
#include "config/rules.h"
#include "media/image/motion/watchers.h"

namespace zn {

struct AreaOfDay {
    int day, area;  // the kind of day, see schedule_day() in config/rules.h
    int zone() const { return zone_index(day, area); }
};
// The area by which the recorder looks for motion at that time.
AreaOfDay area_in_force(const cfgSET_MD_ITEM& camera, const cfgSET_HOLIDAY& holidays, utime now);

// The same marks in a grid of another size. A block of a coarser grid is marked when all the
// smaller blocks in its place were.
BlockRows scaled_blocks(const BlockRows& blocks, int side, int new_side);

struct WhatToCopy {
    bool hours = false, grid = false, sensitivity = false, before = false, after = false;
};
// Copy settings from one camera to another. Of a grid they copy only how fine it is, not its marks.
// A camera whose marks need a finer grid keeps its own.
void copy_settings(const cfgSET_MD_ITEM& from, cfgSET_MD_ITEM& to, WhatToCopy what);
void copy_settings(const cfgSET_OBJWCH_ITEM& from, cfgSET_OBJWCH_ITEM& to, WhatToCopy what);

}  // namespace zn
