// Where the event log lies, for programs that add to it without loading all of the recorder's
// settings.
#pragma once

#include <string>

namespace zn {

std::u16string event_log_folder();  // "" before the recorder's first start

}  // namespace zn
