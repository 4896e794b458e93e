// Notes in the PC's registry which fonts, keyboard and code pages go with the recorder's language.
#pragma once

namespace zn {

// A language that is not known changes only the fonts and the keys that switch keyboards.
void set_regional_settings(const char16_t* language);

}  // namespace zn
