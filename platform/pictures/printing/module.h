// What the module `znprinting` offers to the module `znpictures`, which already runs Qt.
#pragma once

#include <string>
#include <vector>

#include "platform/drawing/module/module.h"
#include "platform/drawing/module/painter.h"

namespace platform {

extern "C" {
// The default printer comes first.
ZN_PICTURES_EXPORT void zn_list_printers(std::vector<std::u16string>& names);
// Null when the printer is not there, or neither a printer nor a file is given. The caller owns the
// job.
ZN_PICTURES_EXPORT PrintJob* zn_make_print_job(const DEVMODEW& mode,
                                               const std::string& native_file);
}

}  // namespace platform
