// For what events a mail is sent or a monitor is called: emergencies, or events of chosen cameras
// and alarm inputs.
#pragma once

#include "gui/engine/engine.h"

namespace zn {

struct EventChoice {
    const char16_t *emergencies, *chosen;                // radio buttons
    const char16_t *motion, *objects, *losses, *inputs;  // rows of cells
};
struct EventMasks {
    uint64_t motion = 0, objects = 0, losses = 0, inputs = 0;
};

// `type` is the records' btNotiItemType: 0 for emergencies.
void show_events(const SkinEngine& panel, const EventChoice& controls, int type,
                 const EventMasks& masks);
void read_events(const SkinEngine& panel, const EventChoice& controls, uint8_t& type,
                 EventMasks& masks);
// Enables the rows if `on`, but not while emergencies are chosen: another page sets which events
// are emergencies.
void enable_events(const SkinEngine& panel, const EventChoice& controls, bool on);

template <class Item>
void show_events(const SkinEngine& panel, const EventChoice& controls, const Item& item) {
    show_events(panel, controls, item.btNotiItemType,
                {item.cbMotion, item.cbObjWch, item.cbVloss, item.cbAlarmIn});
}

template <class Item>
void read_events(const SkinEngine& panel, const EventChoice& controls, Item& item) {
    EventMasks masks{item.cbMotion, item.cbObjWch, item.cbVloss, item.cbAlarmIn};
    read_events(panel, controls, item.btNotiItemType, masks);
    item.cbMotion = masks.motion, item.cbObjWch = masks.objects;
    item.cbVloss = masks.losses, item.cbAlarmIn = masks.inputs;
}

}  // namespace zn
