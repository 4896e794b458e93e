#include "programs/setup/page/event_choice.h"

#include "app/common/shared/panel_basics.h"
#include "programs/setup/page/cameras/cameras.h"
#include "programs/setup/page/setup_line.h"

namespace zn {

void show_events(const SkinEngine& panel, const EventChoice& controls, int type,
                 const EventMasks& masks) {
    check_button(panel, controls.emergencies, type == 0);
    check_button(panel, controls.chosen, type != 0);
    show_cameras(panel, controls.motion, masks.motion);
    show_cameras(panel, controls.objects, masks.objects);
    show_cameras(panel, controls.losses, masks.losses);
    show_contacts(panel, controls.inputs, setup_line().GetArmInCount(), masks.inputs);
}

void read_events(const SkinEngine& panel, const EventChoice& controls, uint8_t& type,
                 EventMasks& masks) {
    const bool chosen = is_checked(panel, controls.chosen);
    if (chosen != (type != 0)) type = chosen;
    read_cells(panel, controls.motion, masks.motion);
    read_cells(panel, controls.objects, masks.objects);
    read_cells(panel, controls.losses, masks.losses);
    read_cells(panel, controls.inputs, masks.inputs);
}

void enable_events(const SkinEngine& panel, const EventChoice& controls, bool on) {
    const bool chosen = on && is_checked(panel, controls.chosen);
    for (const char16_t* const cells :
         {controls.motion, controls.objects, controls.losses, controls.inputs})
        enable_ctrl(panel, cells, chosen);
}

}  // namespace zn
