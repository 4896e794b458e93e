// The PC's owner says in the file "options" what the console may do to the PC. Where this disables
// controls, the page tells which word allows them, and in which file.
#pragma once

#include "gui/engine/engine.h"

namespace zn {

// Shows a text in a label, with the path of the file in place of its %s.
void show_owner_note(const SkinEngine& panel, ControlId label, const char16_t* text_id,
                     const char* file = "options");

}  // namespace zn
