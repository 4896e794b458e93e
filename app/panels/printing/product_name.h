// The recorder's product name, as it heads what a console prints. Empty for a brand without one.
#pragma once

#include <cstdint>

namespace zn {

const char16_t* product_name(uint16_t model);

}  // namespace zn
