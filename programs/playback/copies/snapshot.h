// Saves what the display shows, with its texts, as a picture that carries a watermark.
#pragma once

namespace zn {

class MdDisp;

// Asks the user for the file, and tells him when it can't be written.
void save_snapshot(MdDisp& display);

}  // namespace zn
