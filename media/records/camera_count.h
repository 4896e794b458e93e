// How many cameras there can be.
#pragma once

namespace zn {

// Masks, tables, settings and packets have room for this many cameras, whatever a recorder's board
// has.
constexpr int kMostCameras = 32;

}  // namespace zn
