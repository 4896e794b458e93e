// What the console may do to this PC is its owner's to say, in the file "options". Beside what is
// disabled a page says which word allows it, and where.
#pragma once

#include "gui/engine/engine.h"

namespace zn {

// Into a label: a text with %s for the file's path.
void show_owner_note(const SkinEngine& panel, ControlId label, const char16_t* text_id,
                     const char* file = "options");

}  // namespace zn
