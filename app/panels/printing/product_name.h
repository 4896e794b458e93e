// The recorder's product name, for what a console prints and for its system page. Empty for a brand
// or model without one.
#pragma once

#include <cstdint>

namespace zn {

const char16_t* product_name(uint16_t model);

}  // namespace zn
