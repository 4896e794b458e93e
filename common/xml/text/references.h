// References such as &#34;. With them a value can hold both kinds of quotes, and blanks at its
// ends, and a text can hold a '<'.
//
// The files were written without any escaping for years, so an ampersand means itself. Only
// references to the eight characters of kCharacters are decoded. Where a text itself has "&#", its
// '&' is written as &#38;. The reader removes blanks before it decodes: so the blanks of the file's
// layout go, and those that belong to the text stay.
#pragma once

#include <string>
#include <string_view>

namespace zn {

// Decodes in place, ends the text with a new zero, and returns its new length.
size_t decode_references(char16_t* text, size_t size);

// Appends `text`. Blanks at its ends, and the characters in `special`, become references.
void append_encoded(std::u16string& out, std::u16string_view text, std::u16string_view special);

}  // namespace zn
