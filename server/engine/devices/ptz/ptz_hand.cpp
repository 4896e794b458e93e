#include "server/engine/devices/ptz/ptz_hand.h"

#include <bit>

#include "server/engine/devices/ptz/ptz_control.h"
#include "services/packets/device_commands.h"

namespace zn {

void PtzHand::Send(uint32_t command, int camera, int value) {
    const uint32_t bit = uint32_t{1} << camera;
    if (command == kPtzStop || command == kPtzPanTiltStop) {
        turning_ &= ~bit;
    } else if (goes_on_until_stop(command)) {
        turning_ |= bit;
    }
    ptz_.SendCommand(command, camera, value);
}

void PtzHand::LetGo() {
    for (uint32_t cameras = turning_.exchange(0); cameras; cameras &= cameras - 1)
        ptz_.SendCommand(kPtzStop, std::countr_zero(cameras), 0);
}

}  // namespace zn
