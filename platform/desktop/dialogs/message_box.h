// Tells the user something in a box of its own, where there is no skin for that.
#pragma once

#include "platform/desktop/classes/wnd.h"

namespace platform {

enum class BoxIcon { kError, kInformation };

// Returns when the user has closed the box. The parent's window is disabled meanwhile.
void show_message_box(const std::u16string& text, const char16_t* caption, BoxIcon icon,
                      CWnd* parent = nullptr);

}  // namespace platform
