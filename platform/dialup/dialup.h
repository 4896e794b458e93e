// Telephone lines: a phone book, and a service program that dials.
//
// The PC's owner puts the service into the root folder as "dialup/service" (a wrapper of pppd,
// say). It is started as
//
//   service devices     prints "<type> TAB <name>" for each device, type "modem" for a modem
//   service dial        reads four lines: device, number, user, password; then prints lines with
//                       "state <number>" or "error <code> <extended code> <text>"; it holds the
//                       line while it runs and ends on SIGTERM
//
// What it prints while it dials and holds the line goes into "dialup/<entry>.line". A lock on that
// file, which the service inherits, tells every program of the PC whether the line still lives,
// also after the program that dialled has ended.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace platform {

struct DialDevice {
    std::u16string type, name;
};

struct DialEntry {
    std::u16string name, phone, device_type, device;
    uint32_t protocol = 0, framing = 0, options = 0;
};

struct DialState {
    uint32_t state = 0;
    uint32_t error = 0, extended_error = 0;
    std::u16string error_text;
};

constexpr uint32_t kDialConnected = 0x2000;
constexpr uint32_t kDialDisconnected = 0x2001;

// An empty list when there is no service, std::nullopt when the service fails.
std::optional<std::vector<DialDevice>> dial_devices();

// The phone book; names without regard to case.
std::optional<DialEntry> find_dial_entry(const std::u16string& name);
bool save_dial_entry(const DialEntry& entry);

// Starts to dial an entry of the phone book; false when there is no service, or the line is in use.
bool dial(const DialEntry& entry, const std::u16string& number, const std::u16string& user,
          const std::u16string& password);
// Also for lines that other programs dialled. kDialDisconnected when there is no such line.
DialState dial_state(const std::u16string& name);
void hang_up(const std::u16string& name);

}  // namespace platform
