// What a console and its display tell each other: the bits of a camera's attributes, and the
// records behind the display's events.
#pragma once

#include <map>
#include <set>

#include "common/types.h"
#include "media/records/media_info.h"

namespace zn {

// Several cameras of one media process.
struct UCAMBIT {
    int32_t process;
    uint64_t cameras;
};

enum ViewCameraType : uint32_t { kViewTypeFixed = 0x1, kViewTypePtz = 0x2, kViewTypeIp = 0x8 };

enum ViewState : uint32_t {
    kViewNoSignal = 0x1,  // follows the frames by itself
    kViewNotInUse = 0x2,
    kViewNotConnected = 0x4,  // of an IP camera
    kViewInstantRecording = 0x100,
    kViewMarked = 0x200,  // shows kIconMarked
    kViewCovert = 0x10000000,
};

enum ViewRecordType : uint32_t {
    kViewRecContinuous = 0x1,
    kViewRecMotion = 0x2,
    kViewRecAlarm = 0x4,
    kViewRecOther = 0x8,
    kViewRecInstant = 0x10,
    kViewRecPos = 0x20,
    kViewRecAtm = 0x40,
    kViewRecObject = 0x80,
    kViewRecPreAlarm = 0x100,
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

// Takes from both what they share. 1 when anything is left.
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
