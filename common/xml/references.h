// How a value holds both kinds of quotes, and a text a '<'.
//
// The files were written without any escaping for years, so an ampersand means itself. Only the
// four references &#34; &#38; &#39; &#60; stand for a character; a text that holds one of them as
// its own words gets its '&' written as &#38;.
#pragma once

#include <string>
#include <string_view>

namespace zn {

// Decodes in place and ends the text anew; its new length.
size_t decode_references(char16_t* text, size_t size);

// Writes those characters of `text` as references that are among `special`.
void append_encoded(std::u16string& out, std::u16string_view text, std::u16string_view special);

}  // namespace zn
