// Whether the user works with the keys or with the mouse at the moment.
#pragma once

namespace platform {

// True when the user's last press was a key and not a mouse button. Then it has to be seen where
// the keys go.
bool keys_lead();

}  // namespace platform
