// Messages between the programs of one PC. They go to all top-level windows unless noted.
#pragma once

#include <atomic>
#include <cstdint>

namespace zn {

// A message with a name, which has the same number in every program of the PC. The number is looked
// up at the first use: when the library is loaded, a program has not yet chosen its root folder,
// where the numbers are kept.
class RegisteredMessage {
 public:
    constexpr explicit RegisteredMessage(const char16_t* name) : name_(name) {}
    operator uint32_t() const;  // 0 when it can't be had

 private:
    const char16_t* name_;
    mutable std::atomic<uint32_t> number_ = 0;
};

// A program that shows pictures has started or come to the front. The viewer then stops playing.
// wParam: the application id of that program.
extern const RegisteredMessage g_uKillDispMsg;
// A console has connected to a recorder, or has lost it. wParam: the console's application id;
// lParam: the number of the shared item that holds the recorder's address and port.
extern const RegisteredMessage g_uConnectMsg;
extern const RegisteredMessage g_uDisconnectMsg;
// A recorder's settings have changed. wParam: setup_change(); lParam: its IPv4 address.
extern const RegisteredMessage g_uUpdateSetupMsg;
// There is a job in the backup list. wParam: the application id of the backup console.
extern const RegisteredMessage g_uStartBackupMsg;
// The recorder has put a job into the backup list. Its program then makes sure that the backup
// console runs.
extern const RegisteredMessage g_uChkBakupConsoleMsg;
// From the engine to the recorder's program. wParam: an EngineNews.
extern const RegisteredMessage g_uSetSvrEngine;
// A backup has ended by itself or by an error. wParam: a BakResult. While the backup console is
// connected to a recorder and makes no backup, it posts this message with 0 again and again.
extern const RegisteredMessage g_uStoppedBackup;
// A backup has ended because its user has stopped it.
extern const RegisteredMessage g_uForceClosedBackup;
// Tells the backup console to show its window again.
extern const RegisteredMessage g_uRestoreWndMsg;
// The recordings have the format of the previous version. wParam: 1.
extern const RegisteredMessage g_uConvertDbVersionMsg;
// To the upgrade agent's window. wParam: its new port.
extern const RegisteredMessage g_uUpdateUpAgentPortMsg;
// No program sends or takes this message.
extern const RegisteredMessage g_uUpdateLogPlbMsg;
// To the upgrade agent's window: upgrade this PC.
extern const RegisteredMessage g_uUpgradeMsg;
// A new version is about to be installed. All programs end, and start again as the new version
// (platform/programs/versions/successor.h).
extern const RegisteredMessage g_uMakeWayMsg;
// To the upgrade agent's window: install the package that it has accepted.
extern const RegisteredMessage g_uStartUpgradeMsg;
// The operator has chosen the recording drives. wParam: a bit for each of them, bit 0 for A:.
extern const RegisteredMessage g_uDBAllocMsg;

constexpr uint32_t kLocalAddress = 0x7F000001;

// These stand in place of a setup type in setup_change().
constexpr uint16_t kAccountsChanged = 100;
constexpr uint16_t kEmergencySettingsChanged = 103;

constexpr uint32_t setup_change(uint16_t port, uint16_t type) {
    return uint32_t{port} << 16 | type;
}
constexpr uint16_t port_of_setup_change(uint32_t change) { return change >> 16; }
constexpr uint16_t type_of_setup_change(uint32_t change) { return change & 0xFFFF; }

enum EngineNews : uint32_t {
    kEngineReallocated = 1,
    kEngineTimeChanged,  // lParam: the ClockChangeMode when a console sets the clock, otherwise 0
    kEngineUpdateRecordedTime,
};

}  // namespace zn
