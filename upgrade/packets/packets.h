// The protocol between a recorder's upgrade agent and a client that brings a new version. The agent
// listens on TCP port 12004 unless set otherwise. All numbers are little-endian, all texts UTF-16.
//
//     client                                   agent
//     version request                    ->
//                                        <-    version answer: OEM, model, version
//     package: one file                  ->
//                                        <-    install result: installed or failed
//
// Each packet is a PK_HDR and its body. While one client is served, any other gets the busy notice
// and is disconnected.
//
//     version answer    for each of the three texts: u16 length in bytes, with the terminator; the
//                       text; the terminator
//     package           u32 length of the file; u16 length of its name in bytes, without the
//                       terminator; the name; the terminator; the file
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "media/records/packet_header.h"

namespace zn {

enum UptpCommand : uint32_t {
    kUptpVersionRequest = 0x000A0000,
    kUptpVersionAnswer = 0x010A0000,
    kUptpPackage = 0x010A0001,
    kUptpInstallResult = 0x020A0002,  // result 0: installed, 1: failed
    kUptpBusyNotice = 0x020A0003,     // result 17
};
constexpr uint32_t kUptpInstalled = 0, kUptpFailed = 1, kUptpBusy = 17;
constexpr uint16_t kUptpPort = 12004;

// Receivers look only at a command's kind and at its code, which uptp_code() gives.
enum UptpKind : uint32_t { kUptpRequest = 0, kUptpResponse = 1, kUptpNotification = 2 };
constexpr uint32_t uptp_code(uint32_t command) { return command & 0xFFFF; }

// A whole packet. Many connections may send the same one.
using UptpPacket = std::shared_ptr<const std::vector<uint8_t>>;
UptpPacket uptp_packet(UptpCommand command, uint32_t result = 0,
                       std::span<const uint8_t> body = {});

struct tagUptpSysInfo {
    uint32_t unused = 0;
    char16_t oem[128]{}, model[128]{}, version[128]{};
};

std::vector<uint8_t> version_block(const std::u16string& oem, const std::u16string& model,
                                   const std::u16string& version);
// Nothing when the block ends before its third text does. Texts that are too long are cut.
std::optional<tagUptpSysInfo> read_version_block(std::span<const uint8_t> block);

// The body of a package up to the file's first byte.
std::vector<uint8_t> package_head(std::u16string_view name, uint32_t size);
// Whether the name of a package is a mere file name, which leads into no other folder.
bool is_plain_name(std::u16string_view name);

}  // namespace zn
