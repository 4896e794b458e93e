// What the recorder tells its consoles about the PC, and the PC's serial ports.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace zn {

struct stSerialPortInfo {
    int number;                    // 3
    std::u16string device_path;    // "/dev/ttyUSB0"
    std::u16string port_name;      // "COM3"
    std::u16string friendly_name;  // "USB Serial Port (COM3)"
    std::u16string description;    // "USB Serial Port"
    bool usb;
    // True for the second USB port: we assume that it is the controller of the RS-422 and RS-485
    // lines. Ports after it in the list may have this mark, too, but only the first one counts.
    bool micom;
};

// Each call asks the system anew. Texts have at most 127 units, and are empty for what the PC does
// not have.
class SystemInfo {
 public:
    static std::u16string GetCpuName();
    static std::u16string GetOsName();
    static std::u16string GetOsVersion();
    static std::u16string GetOsSpVer();
    static std::u16string GetGraphicCardName();
    static std::u16string GetLanCardName();
    static uint32_t GetPhyMem();  // bytes; 0xFFFFFFFF for 4 GiB and more

    // Appends the ports that are there now.
    static void GetSerialPortInfo(std::vector<stSerialPortInfo>& ports);
};

}  // namespace zn
