// Puts text into the forms that mails and their servers need. Only for this folder.
#pragma once

#include <string>
#include <string_view>

namespace zn {

constexpr char kLineEnd[] = "\r\n";

std::string base64(std::string_view bytes);
// Lines of 72 characters. The last one is shorter, and may be empty.
std::string base64_lines(std::string_view bytes);

bool is_ascii(std::string_view text);
// UTF-8 without control characters: it cannot end the line that it is put into.
std::string one_line(std::u16string_view text);
// As one_line, and in the form of RFC 2047 where a header cannot carry it as it is.
std::string header_words(std::u16string_view text);
// UTF-8 with CR LF for every end of a line, however it was written.
std::string mail_lines(std::u16string_view text);
// Breaks lines that are too long at the last blank that fits, or after a word that is too long.
std::string wrap_lines(std::string_view lines, size_t width);
void end_line(std::string& text);  // adds kLineEnd if it is missing

}  // namespace zn
