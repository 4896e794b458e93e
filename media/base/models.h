// The recorder and IP camera models that the suite knows, and the key of a recorder on the network.
#pragma once

#include <compare>
#include <cstdint>
#include <set>

namespace zn {

const char16_t* GetSvrModel(uint16_t code);  // its name, null for an unknown code
uint16_t GetSvrModel(const char16_t* name);  // its code, 0 for an unknown name

// Replace what the set holds.
void GetAllSvrModel(std::set<uint16_t>& codes);
void GetAllPCSvrModel(std::set<uint16_t>& codes);
void GetAllMQSvrModel(std::set<uint16_t>& codes);  // the stand-alone recorders

int IsPCSvrModel(uint16_t code);
int GetChipCount(uint16_t code);  // the model's own capture chips, 0 when it has none

uint32_t GetIpCamModelType(const char16_t* name);  // ignores case; 0 for an unknown name
const char16_t* GetIpCamModelName(uint32_t type);  // null for an unknown type

// An IPv4 address and a port.
class ipkey {
 public:
    ipkey() = default;
    ipkey(uint32_t address, uint32_t port) : address_(address), port_(port) {}
    void Set(uint32_t address, uint32_t port) { *this = {address, port}; }
    uint32_t address() const { return address_; }
    uint32_t port() const { return port_; }
    auto operator<=>(const ipkey&) const = default;

 private:
    uint32_t address_ = 0, port_ = 0;
};

}  // namespace zn
