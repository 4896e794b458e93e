#include "services/system/system_info.h"

#include <algorithm>

#include "platform/machine/hardware.h"
#include "platform/serial/ports.h"
#include "platform/text/format.h"
#include "platform/text/utf.h"
#include "services/system/net_settings.h"

namespace zn {
namespace {

constexpr size_t kLongestText = 127;

std::u16string told(const std::string& text) {
    return platform::to_utf16(platform::cut_utf8(text, kLongestText));
}

}  // namespace

std::u16string SystemInfo::GetCpuName() { return told(platform::processor_name()); }
std::u16string SystemInfo::GetOsName() { return told(platform::system_name()); }
std::u16string SystemInfo::GetOsVersion() { return told(platform::kernel_version()); }
std::u16string SystemInfo::GetOsSpVer() { return told(platform::system_update()); }
std::u16string SystemInfo::GetGraphicCardName() { return told(platform::graphics_card_name()); }

std::u16string SystemInfo::GetLanCardName() {
    std::u16string description;
    GetNetDesc(description);
    return told(platform::to_utf8(description));
}

uint32_t SystemInfo::GetPhyMem() {
    return std::min<uint64_t>(platform::memory_bytes(), UINT32_MAX);
}

void SystemInfo::GetSerialPortInfo(std::vector<stSerialPortInfo>& ports) {
    int usb_ports = 0;
    for (const platform::NamedPort& port : platform::serial_ports()) {
        if (!port.present) continue;
        usb_ports += port.usb;
        const std::u16string name = platform::format(u"COM%d", port.number);
        const std::u16string description = port.usb ? u"USB Serial Port" : u"Communications Port";
        ports.push_back({port.number, platform::to_utf16(port.device), name,
                         description + u" (" + name + u")", description, port.usb, usb_ports == 2});
    }
}

}  // namespace zn
