// What a console and its display tell each other: what is drawn over pictures, and the records
// behind the display's events.
#pragma once

#include <map>
#include <set>

#include "common/types.h"
#include "media/records/camera_states.h"
#include "media/records/media_info.h"
#include "media/records/record_kinds.h"

namespace zn {

// Several cameras of one media process.
struct UCAMBIT {
    int32_t process;
    uint64_t cameras;
};

// What is drawn over a camera's picture. All are on at first.
enum OsdFlags : uint32_t {
    kOsdChannel = 0x1,
    kOsdName = 0x2,
    kOsdTime = 0x4,  // recorded pictures only
    kOsdCaption = 0x8,
    kOsdRecordLetter = 0x10,
    kOsdWatermark = 0x20,
    kOsdRecordIcon = 0x10000,  // live pictures only
    kOsdMarkedIcon = 0x20000,
    kOsdSoundIcon = 0x40000,
    kOsdPlaybackIcon = 0x80000,
};

// Camera bits by the id of their media process.
using MdsMap = std::map<int32_t, uint64_t>;

// Removes the cameras that are in both maps from each of them. 1 when any other cameras are left.
int ExclusiveMds(MdsMap& a, MdsMap& b);

struct MdsPair {
    MdsMap hidden;  // no longer shown: their streams can stop
    MdsMap shown;   // newly shown
};

struct PosCamInfo {
    int32_t page;
    int32_t position;  // -1 for a slot on another sub-page
    int32_t index;
    UCAMID camera;
};

struct PageChgInfo {
    int32_t page;
    const char16_t* old_name;
    Param old_data;
    const char16_t* new_name;
    Param new_data;
};

// Nothing selected is told as {-1}.
struct SelChgInfo {
    std::set<int> before, now;
};

}  // namespace zn
