// What alarm inputs set off: the cameras that they record, and the outputs that they switch.
#pragma once

#include "config/records/events.h"
#include "programs/setup/page/list_items.h"

namespace zn {

// cbLinkCam or cbLinkRly: a bit for each camera or output.
using AlarmLinks = uint64_t cfgSET_EVT_ARMIN_ITEM::*;

// The inputs that set off this camera or output, a bit for each.
inline uint64_t linked_inputs(const cfgSET_EVT_ARMIN& alarms, AlarmLinks links, int number) {
    uint64_t inputs = 0;
    for (int i = 0; i < alarms.items.size(); ++i)
        inputs |= (alarms.items[i].*links >> number & 1) << i;
    return inputs;
}

// Lets the inputs in `inputs`, and no others of the first `count`, set off this camera or output.
// When this changes an input, its `bUse` then says whether it still sets off any camera or output.
inline void link_inputs(cfgSET_EVT_ARMIN& alarms, AlarmLinks links, int number, uint64_t inputs,
                        int count) {
    const uint64_t bit = uint64_t{1} << number;
    for (int i = 0; i < count; ++i) {
        cfgSET_EVT_ARMIN_ITEM alarm = alarms.items.get(i);
        const uint64_t linked = inputs >> i & 1 ? alarm.*links | bit : alarm.*links & ~bit;
        if (linked == alarm.*links) continue;
        alarm.*links = linked;
        alarm.bUse = alarm.cbLinkCam || alarm.cbLinkRly;
        put_item(alarms.items, i, alarm);
    }
}

}  // namespace zn
