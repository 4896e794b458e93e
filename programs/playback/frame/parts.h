// The parts of the playback console's frame. Only the frame's own files include this.
#pragma once

#include "client/media/display/display.h"
#include "programs/playback/copies/backup.h"
#include "programs/playback/display/views.h"
#include "programs/playback/frame/frame.h"
#include "programs/playback/frame/keypad.h"
#include "programs/playback/frame/recorders.h"
#include "programs/playback/playing/days.h"
#include "programs/playback/playing/player.h"

namespace zn {

struct PlbFrame::Parts {
    explicit Parts(PlbFrame& frame)
        : player(frame),
          days(frame),
          views(frame),
          recorders(frame),
          keypad(frame),
          backup(frame) {}

    MdDisp display;
    Player player;
    Days days;
    Views views;
    Recorders recorders;
    PlbKeypad keypad;
    PlbBackup backup;
};

}  // namespace zn
