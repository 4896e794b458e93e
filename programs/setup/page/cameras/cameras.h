// How pages show cameras, as far as the user may see them.
#pragma once

#include <string>

#include "app/panels/shared/camera_name.h"
#include "gui/engine/engine.h"

namespace zn {

bool may_see_camera(int camera);  // it exists, and the user has the right to see it
// Whether the camera is switched on, in the settings as well as in the recorder's file `cameras`.
// The recorder reports that.
bool is_in_use(int camera);

// Shows a mask in a row of CAMERA_CELLS. The cells of cameras that the user may not see are
// disabled, so he can't change their bits.
void show_cameras(const SkinEngine& panel, ControlId cells, uint64_t mask);
// The same for alarm inputs or outputs, of which everybody sees all.
void show_contacts(const SkinEngine& panel, ControlId cells, int count, uint64_t mask);
// Reads either kind of cells back into the mask. Bits without a cell stay as they are.
void read_cells(const SkinEngine& panel, ControlId cells, uint64_t& mask);

// Fills the list "Copy to": a line that does nothing, all cameras, and each one but `source`.
void fill_copy_list(const SkinEngine& panel, ControlId box, int source);
// The cameras that the user has just chosen in that list, which then goes back to its first line.
std::vector<int> take_copy_targets(const SkinEngine& panel, ControlId box, int source);

// The boxes "Move this PTZ camera" and "to preset".
struct PresetBoxes {
    ControlId camera, preset;
};
void fill_presets(const SkinEngine& panel, PresetBoxes boxes);
void show_preset(const SkinEngine& panel, PresetBoxes boxes, uint16_t camera, uint16_t preset);
// Keeps a camera or preset that the lists lack, because the boxes could not show it.
void read_preset(const SkinEngine& panel, PresetBoxes boxes, uint16_t& camera, uint16_t& preset);

}  // namespace zn
