// Saves what the display shows, with its texts, as a picture that carries a watermark.
#pragma once

namespace zn {

class MdDisp;

// Asks the user where to, and tells him of every failure.
void save_snapshot(MdDisp& display);

}  // namespace zn
