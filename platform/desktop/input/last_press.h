// What the user works with at the moment.
#pragma once

namespace platform {

// Whether his last press was a key, and none of the mouse: who works with the keys has to see where
// they go.
bool keys_lead();

}  // namespace platform
