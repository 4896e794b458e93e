// Cameras on a page, as its user may see them.
#pragma once

#include <string>

#include "app/panels/shared/camera_name.h"
#include "gui/engine/engine.h"

namespace zn {

bool may_see_camera(int camera);  // it is there, and the user has its right
// The recorder knows: it is switched on, here and in the recorder's file `cameras`.
bool is_in_use(int camera);

// A row of CAMERA_CELLS that stands for a mask. Cells of cameras that the user may not see are
// disabled, and like cameras beyond the row they keep their bits.
void show_cameras(const SkinEngine& panel, ControlId cells, uint64_t mask);
// The same for alarm inputs or outputs, of which everybody sees all.
void show_contacts(const SkinEngine& panel, ControlId cells, int count, uint64_t mask);
// Both kinds back into their mask. A skin without the cells leaves it alone.
void read_cells(const SkinEngine& panel, ControlId cells, uint64_t& mask);

// "Copy to": a line that does nothing, all cameras, and each one but `source`.
void fill_copy_list(const SkinEngine& panel, ControlId box, int source);
// The cameras that the user has just chosen in it. The list is back at its first line then.
std::vector<int> take_copy_targets(const SkinEngine& panel, ControlId box, int source);

// "Move this PTZ camera", "to preset".
struct PresetBoxes {
    ControlId camera, preset;
};
void fill_presets(const SkinEngine& panel, PresetBoxes boxes);
void show_preset(const SkinEngine& panel, PresetBoxes boxes, uint16_t camera, uint16_t preset);
// A camera or preset that the lists lack was not shown, and stays.
void read_preset(const SkinEngine& panel, PresetBoxes boxes, uint16_t& camera, uint16_t& preset);

}  // namespace zn
