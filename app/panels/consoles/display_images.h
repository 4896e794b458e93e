// What every console's display shows in place of video, and the icons that it draws over it.
#pragma once

namespace zn {

class MdDisp;

// Gives the display its images from the skin.
void load_display_images(MdDisp& display);

}  // namespace zn
