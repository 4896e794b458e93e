#include "upgrade/agent/port_file.h"

#include "common/xml/profile.h"
#include "upgrade/packets/packets.h"

namespace zn {
namespace {

constexpr char16_t kFile[] = u"DoduzidEdedoPort.xml";  // in the program folder
constexpr char16_t kPort[] = u"proj\\znupgagent\\port";

}  // namespace

uint16_t read_agent_port() {
    ProfileXml file;
    if (file.Open(kFile, 0) != 0) return kUptpPort;
    uint32_t port = 0;
    file.GetUint32(kPort, u"number", &port, 1, 0);
    return port;
}

bool write_agent_port(uint16_t port) {
    ProfileXml file;
    if (file.Open(kFile, 1) != 0) return false;
    file.Empty(0);
    const ZnStringW name = u"zn", company = u"tessaro", version = u"1.0";
    const uint32_t number = port;
    file.SetString(u"proj", u"name", &name, 1);
    file.SetString(u"proj", u"company", &company, 1);
    file.SetString(u"proj\\znupgagent", u"version", &version, 1);
    file.SetUint32(kPort, u"number", &number, 1);
    return file.Save() == 0;
}

}  // namespace zn
