// Times, sizes and speeds as texts, for programs that show how an upgrade goes.
#pragma once

#include <cstdint>
#include <string>

#include "common/types.h"

namespace zn {

// "2007-09-30 SUN 01:05:09 PM". Hours go from 0 to 11, and PM begins only at 13:00. So 0:30 and
// 12:30 both give "00:30:00 AM".
void SystemTimeToString(const SYSTEMTIME& time, std::u16string& text);
// "1.0 MB". Takes the largest unit that gives more than 0.1, so 300 GB are "0.3 TB".
void FileSizeToString(uint64_t bytes, std::u16string& text);
void NetSpeedToString(uint64_t bytes_a_second, std::u16string& text);  // "1.0 MB/s"

}  // namespace zn
