// The names that pages and lists show for cameras.
#pragma once

#include <cstdint>
#include <string>

namespace zn {

class AppCtx;

// The name of a camera of the current recorder, or "Camera 2" when it has none.
std::u16string camera_name(int camera);
// "Door, Yard" or "All cameras". `recorder` is null when none is connected: then cameras have only
// numbers.
std::u16string camera_names(const AppCtx* recorder, uint64_t cameras);

}  // namespace zn
