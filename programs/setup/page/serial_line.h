// Fills the drop-down lists for the serial line of a keypad, PTZ camera or till. The page's table
// of fields (fields.h) then selects the stored values in them, and reads what the user has chosen.
//
//     constexpr SerialBoxes kLine = {u"IDC_KEYPAD_PORT", u"IDC_KEYPAD_BPS", ...};
//     fill_serial_line(*this, kLine, recorder_ports(), {.one_stop_bit = 0, .speed_bits = 16});
#pragma once

#include "config/records/devices.h"
#include "config/records/ptz.h"
#include "gui/engine/engine.h"
#include "services/packets/status_bodies.h"

namespace zn {

struct SerialBoxes {
    // A panel may lack any. The note tells what to do when the recorder has no port.
    const char16_t *port, *speed, *kind, *parity, *data_bits, *stop_bits, *note;
};

// How a record stores the settings of a line.
struct SerialCodes {
    int one_stop_bit;  // the code of 1 stop bit; the next two are 1.5 and 2
    // How many bits of a speed the record stores. With 16, 115200 loses its highest bit, and the
    // recorder puts it back.
    int speed_bits;
};

// The serial ports of the PC that records; none without a recorder. Waits for the answer.
PKB_GET_COMPORT_RSP recorder_ports();

// The port for a device that is switched on: `now`, unless the PC lacks that port or one of the
// given devices uses it. Then the first free port, or the first of all when none is free. On a PC
// without any port, it stays `now`. PTZ cameras can share a port: when the port is for one, pass an
// empty `cameras`.
int port_for(const PKB_GET_COMPORT_RSP& ports, int now, const cfgSET_KEYPAD& keypads,
             const cfgSET_POS_SETTING_LIST& tills, const cfgSET_PTZ_CAM& cameras);

void fill_serial_line(const SkinEngine& panel, const SerialBoxes& boxes,
                      const PKB_GET_COMPORT_RSP& ports, SerialCodes codes);
// Chooses what most devices need: the first port, RS232, 8 data bits, no parity, 1 stop bit. The
// speed stays.
void reset_serial_line(const SkinEngine& panel, const SerialBoxes& boxes);

}  // namespace zn
