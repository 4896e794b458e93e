// For programs that add to the recorder's event log without its settings at hand.
#pragma once

#include <string>

namespace zn {

std::u16string event_log_folder();  // "" before the recorder's first start

}  // namespace zn
