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
    // Whether the port is the controller of RS-422 and RS-485 lines. We assume that the second USB
    // port is. Use only the first port with this mark, because later ones may have it, too.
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
