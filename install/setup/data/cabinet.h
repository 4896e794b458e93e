// Microsoft cabinets, in which the files of a data set are packed.
#pragma once

#include <cstdint>
#include <string>

namespace zn {

// Unpacks every file of a cabinet under this one name, the last one wins. False when the cabinet is
// damaged, the file is not as long as it should be, or the drive is full. Native paths.
bool UnpackCabinet(const std::string& cabinet, const std::string& file, uint32_t file_size);

}  // namespace zn
