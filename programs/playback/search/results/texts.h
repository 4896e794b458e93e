// The times of results as texts, in the recorder's formats. An empty format means the usual one.
#pragma once

#include <string>

#include "common/types.h"

namespace zn {

std::u16string span_text(utime start, utime end, std::u16string time_format);  // to the millisecond
std::u16string clock_text(utime time, const char16_t* time_format);
std::u16string moment_text(utime time, std::u16string date_format, std::u16string time_format);

}  // namespace zn
