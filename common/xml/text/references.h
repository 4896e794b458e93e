// How a value holds both kinds of quotes and blanks at its ends, and a text a '<'.
//
// The files were written without any escaping for years, so an ampersand means itself. Only the
// references of eight characters, such as &#34;, stand for one; a text that has "&#" as its own
// words gets its '&' written as &#38;. The reader takes blanks off before it decodes, so those of
// the file's layout go, and those that belong to the text stay.
#pragma once

#include <string>
#include <string_view>

namespace zn {

// Decodes in place and ends the text anew; its new length.
size_t decode_references(char16_t* text, size_t size);

// Writes those characters of `text` as references that are among `special`, and outer blanks.
void append_encoded(std::u16string& out, std::u16string_view text, std::u16string_view special);

}  // namespace zn
