// One camera's live picture for the page that is shown. It connects by itself, also after the
// recorder was lost, and rests while another console is in front. A page says what it wants once,
// and again when its camera changes; with the page, that ends.
#pragma once

#include "client/media/processes/notifications.h"

namespace zn {

class Preview {
 public:
    virtual ~Preview() = default;

    // Draws the camera into the page's IDC_IMAGE_AREA, or a plate when the user may not see it.
    virtual void Show(int cam) = 0;
    // Sends its pictures to the page's OnPicture, as the recorder made them and at least 100 ms
    // apart by their own times. One that the user may not see sends none.
    virtual void Take(int cam) = 0;
    virtual void Stop() = 0;
};

// Without the console's frame it does nothing.
Preview& preview();
// For whoever has the pictures. It is borrowed; null takes it away.
void set_preview(Preview* preview);

}  // namespace zn
