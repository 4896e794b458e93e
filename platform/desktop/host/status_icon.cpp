#include "platform/desktop/host/status_icon.h"

#include "platform/drawing/module/module.h"

namespace platform::desktop {

void show_status_icon(const StatusIcon& icon) {
    if (auto* const show = pictures_function<ShowStatusIcon>("zn_show_status_icon")) show(icon);
}

}  // namespace platform::desktop
