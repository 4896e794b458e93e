// Whether the user works with the keys or with the mouse at the moment.
#pragma once

namespace platform {

// True when the user's last press was a key and not a mouse button. Then a window
// must show which control has the focus.
bool keys_lead();

}  // namespace platform
