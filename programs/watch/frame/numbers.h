// The watch console's own commands and timers. Those that it shares with other consoles stand in
// app/console/live/numbers.h and app/panels/status/commands.h.
#pragma once

#include <cstdint>

namespace zn {

enum WatchCommand : uint32_t {
    kCmdBackToLive = 1144,
    kCmdSound = 1192,
};

enum WatchTimer : uint32_t {
    kTimerReplayWithSound = 16390,
    kTimerBackupSize = 16392,
    kTimerFirstContact = 16393,
};

}  // namespace zn
