// One camera's live picture for the page that is shown. The preview connects by itself, and again
// after the recorder was lost. It rests while another console is in front. A page asks for it once,
// and again when its camera changes. It ends with the page.
#pragma once

#include "client/media/processes/notifications.h"

namespace zn {

class Preview {
 public:
    virtual ~Preview() = default;

    // Draws the camera's picture into the page's IDC_IMAGE_AREA, or a placeholder when the user may
    // not see the camera.
    virtual void Show(int cam) = 0;
    // Sends the camera's pictures to the page's OnPicture, as the recorder made them and at least
    // 100 ms apart by their own times. A camera that the user may not see sends none.
    virtual void Take(int cam) = 0;
    virtual void Stop() = 0;
};

// The console's preview. In a program without the console's frame, it does nothing.
Preview& preview();
// Sets what preview() returns. The caller keeps owning it; null takes it away.
void set_preview(Preview* preview);

}  // namespace zn
