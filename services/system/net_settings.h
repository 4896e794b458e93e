// The IPv4 settings of the adapter by which the PC is reached. Addresses are as addrtoipv4 gives
// them. Each function returns 1, or 0 when it fails; addresses that it could not read are then 0.
#pragma once

#include <cstdint>
#include <string>

namespace zn {

int GetNetAddrFromSys(uint32_t& ip);
int GetNetAddrFromSys(uint8_t& dhcp, uint32_t& ip, uint32_t& mask, uint32_t& gateway);
int GetNetDnsFromSys(uint32_t& dns1, uint32_t& dns2);
int GetNetWinsFromSys(uint32_t& primary, uint32_t& secondary);  // this system has none
int GetNetName(std::u16string& name);
int GetNetDesc(std::u16string& description);

// The first two return 0 unless the owner's options allow changes of the network.
int SetNetAddrToSys(uint8_t dhcp, uint32_t ip, uint32_t mask, uint32_t gateway);
int SetNetDnsToSys(uint32_t dns1, uint32_t dns2);
int SetNetWinsToSys(uint32_t wins1, uint32_t wins2);  // only "none" can be set

}  // namespace zn
