// An icon in the panel of the desktop, for a program that mostly works unseen. Some desktops show
// no such icons, so a program must not depend on its own.
#pragma once

#include <memory>
#include <string>

#include "platform/drawing/picture.h"
#include "platform/windows/window.h"

namespace platform::desktop {

struct StatusIcon {
    std::string id;  // of the program, the same at each start
    std::u16string tip;
    std::shared_ptr<const Picture> picture;
    // Posted to `owner` when the user clicks the icon. wParam and lParam are the place of the click
    // on the screen.
    HWND owner;
    uint32_t message;
};

// Shows the icon until the program ends or shows another one in its place.
void show_status_icon(const StatusIcon& icon);

// The type of the function that show_status_icon calls in the module znpictures.
using ShowStatusIcon = void(const StatusIcon& icon);

}  // namespace platform::desktop
