// Times, sizes and speeds as texts, for programs that show how an upgrade goes.
#pragma once

#include <cstdint>
#include <string>

#include "common/types.h"

namespace zn {

// "2007-09-30 SUN 01:05:09 PM". The twelfth hour is 0, and that of noon is AM.
void SystemTimeToString(const SYSTEMTIME& time, std::u16string& text);
// "1.0 MB": the largest unit in which there is more than a tenth.
void FileSizeToString(uint64_t bytes, std::u16string& text);
void NetSpeedToString(uint64_t bytes_a_second, std::u16string& text);  // "1.0 MB/s"

}  // namespace zn
