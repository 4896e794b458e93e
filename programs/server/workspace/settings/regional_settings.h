// Writes the fonts, keyboard and code pages for the recorder's language to the PC's registry.
#pragma once

namespace zn {

// A language that is not known changes only the fonts and the keys that switch keyboards.
void set_regional_settings(const char16_t* language);

}  // namespace zn
