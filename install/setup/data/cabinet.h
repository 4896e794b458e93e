// Microsoft cabinets, in which the files of a data set are packed.
#pragma once

#include <cstdint>
#include <string>

namespace zn {

// Unpacks the file in a cabinet to `file`. When the cabinet holds several, the last one stays.
// Returns false when the cabinet is damaged, the file does not have `file_size` bytes, or the drive
// is full. Native paths.
bool UnpackCabinet(const std::string& cabinet, const std::string& file, uint32_t file_size);

}  // namespace zn
