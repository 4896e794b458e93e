// For this folder alone: text in the forms that mails and their servers want.
#pragma once

#include <string>
#include <string_view>

namespace zn {

constexpr char kLineEnd[] = "\r\n";

std::string base64(std::string_view bytes);
// 72 characters a line; the last is shorter, if need be empty.
std::string base64_lines(std::string_view bytes);

bool is_ascii(std::string_view text);
// UTF-8 without control characters: it cannot end the line that it is put into.
std::string one_line(std::u16string_view text);
// As one_line, and in the form of RFC 2047 where a header cannot carry it as it is.
std::string header_words(std::u16string_view text);
// UTF-8 with CR LF for every end of a line, however it was written.
std::string mail_lines(std::u16string_view text);
// Breaks lines that are too long at their last blank that fits.
std::string wrap_lines(std::string_view lines, size_t width);
void end_line(std::string& text);  // unless it is ended

}  // namespace zn
